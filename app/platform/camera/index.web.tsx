import { CameraView as BrowserCamera } from "expo-camera"
import { useImperativeHandle, useRef } from "react"
import { objectAddress } from "../capture/object-address"
import type { CameraDevice, CameraService } from "./types"

export type { CameraDevice, CameraHandle, CameraSide, Photo } from "./types"

// Browsers tell nothing reliable about what a camera can do.
const plain = {
  minZoom: 1,
  maxZoom: 1,
  neutralZoom: 1,
  hasFlash: false,
  supportsHdr: false,
  supportsLowLightBoost: false,
}

export const findCameras: CameraService["findCameras"] = async () => {
  const cameras = (await navigator.mediaDevices.enumerateDevices()).filter(
    ({ kind }) => kind === "videoinput",
  )
  const sides: CameraDevice[] = [
    { side: "back", ...plain },
    { side: "front", ...plain },
  ]
  return sides.slice(0, cameras.length)
}

export const CameraView: CameraService["CameraView"] = ({ ref, device, isActive, style }) => {
  const camera = useRef<BrowserCamera>(null)
  useImperativeHandle(ref, () => ({
    takePhoto: async () => {
      // Until the video plays, photos are black.
      if (!camera.current || !document.querySelector("video")?.currentTime)
        throw new Error("The camera is still starting")
      const { uri } = await camera.current.takePictureAsync({ quality: 0.9, imageType: "jpg" })
      return { path: await objectAddress(uri) }
    },
  }))
  // The component releases the camera only when it is unmounted.
  return isActive ? <BrowserCamera ref={camera} facing={device.side} style={style} /> : null
}
