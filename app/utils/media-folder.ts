import { files } from "../platform/files"

/** The application's own documents. */
export const BASE_PATH = files.documents
/** The folder in there for the media of products. It is made at the sign-in and goes with the sign-out. */
export const MEDIA_DIRECTORY_NAME = "media"
