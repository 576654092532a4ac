import { lazy, Suspense } from "react"
import { Platform } from "react-native"
import type { CameraDevice, CameraService, CameraSide } from "./types"

export type { CameraDevice, CameraHandle, CameraSide, Photo } from "./types"

// The package wakes the phone's cameras as soon as it is loaded, so nothing loads it before a camera opens.
const PhotoCamera = lazy(() => import("./photo-camera"))

export const CameraView: CameraService["CameraView"] = (props) => (
  <Suspense>
    <PhotoCamera {...props} />
  </Suspense>
)

export const findCameras: CameraService["findCameras"] = async () => {
  const { getDefaultCameraDevice } = await import("react-native-vision-camera")
  const describe = async (side: CameraSide): Promise<CameraDevice[]> => {
    const device = await getDefaultCameraDevice(side)
    if (!device) return []
    const { minZoom, maxZoom, hasFlash, supportsLowLightBoost, zoomLensSwitchFactors } = device
    // Zoom 1 is the widest lens on an iPhone, and the main lens on an Android phone.
    const isCountedFromWidest =
      Platform.OS === "ios" && device.physicalDevices.some(({ type }) => type === "ultra-wide-angle")
    return [
      {
        side,
        minZoom,
        maxZoom,
        neutralZoom: (isCountedFromWidest && zoomLensSwitchFactors[0]) || 1,
        hasFlash,
        supportsHdr:
          device.supportsPhotoHDR ||
          device.supportedVideoDynamicRanges.some(({ bitDepth }) => bitDepth === "hdr-10-bit"),
        supportsLowLightBoost,
      },
    ]
  }
  return (await Promise.all([describe("back"), describe("front")])).flat()
}
