export {
  GeoJsonSource,
  Images,
  Layer,
  type LayerProps,
  type MapHandle,
  type MapPress,
  MapView,
  Marker,
  type Position,
} from "../../platform/map"
export { CustomMarker } from "./custom-marker"
export { GeoFenceCircleShape } from "./geo-fence-circle-shape"
export { isPlace, positionOf } from "./places"
