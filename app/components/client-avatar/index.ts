export { avatarColorOf, ClientAvatar } from "./client-avatar"
