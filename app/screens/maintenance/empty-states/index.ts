export {
  EmptyAssetIcon,
  EmptyCommentsIcon,
  EmptyLocationIcon,
  EmptyWorkOrderIcon,
  EmptyWorkRequestIcon,
} from "./empty-states"
