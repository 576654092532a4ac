import { phoneSettings } from "../phone-settings"

/** For a sign-out. Android keeps what a page has stored, such as tokens, even in incognito mode. */
export const forgetWebPages = async () => phoneSettings?.forgetWebPages()
