import { phoneSettings } from "../phone-settings"

/** For a sign-out. Android keeps what a page stores, such as its tokens, also of one that was shown incognito. */
export const forgetWebPages = async () => phoneSettings?.forgetWebPages()
