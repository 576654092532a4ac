export { NoticeScreen } from "./notice-screen"
