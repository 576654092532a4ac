export { Notice, NoticeScreen } from "./notice-screen"
