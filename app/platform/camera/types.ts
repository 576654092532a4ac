import type { ComponentType, Ref } from "react"
import type { StyleProp, ViewStyle } from "react-native"

export type CameraSide = "back" | "front"

/** What the phone's own camera of one side can do. */
export type CameraDevice = {
  side: CameraSide
  minZoom: number
  maxZoom: number
  /** The zoom at which the picture looks as the eye sees it. */
  neutralZoom: number
  hasFlash: boolean
  supportsHdr: boolean
  supportsLowLightBoost: boolean
}

export type Photo = {
  /** Where the JPEG lies. */
  path: string
}

export type CameraHandle = {
  /** Fails while the camera is still starting. */
  takePhoto(flash: "off" | "on"): Promise<Photo>
}

export type CameraViewProps = {
  ref: Ref<CameraHandle>
  device: CameraDevice
  /** An inactive camera releases the hardware. */
  isActive: boolean
  zoom: number
  hdr: boolean
  lowLightBoost: boolean
  style: StyleProp<ViewStyle>
}

export type CameraService = {
  /** The cameras of this phone, at most one for each side. */
  findCameras(): Promise<CameraDevice[]>
  /** The live picture. */
  CameraView: ComponentType<CameraViewProps>
}
