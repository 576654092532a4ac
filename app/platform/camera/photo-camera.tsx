import { useImperativeHandle } from "react"
import {
  Camera,
  CommonDynamicRanges,
  CommonResolutions,
  type Constraint,
  useCameraDevice,
  usePhotoOutput,
} from "react-native-vision-camera"
import type { CameraViewProps } from "./types"

// Most important first: the camera uses the mode that comes closest.
const wideRange: Constraint[] = [{ photoHDR: true }, { videoDynamicRange: CommonDynamicRanges.ANY_HDR }]

/** The phone's camera, set up for still photos. */
const PhotoCamera = ({ ref, device, isActive, zoom, hdr, lowLightBoost, style }: CameraViewProps) => {
  const camera = useCameraDevice(device.side)
  const output = usePhotoOutput({
    // Sharp enough for a price label. The sensor's full size would fill a cheap phone's memory after a few photos.
    targetResolution: CommonResolutions.FHD_4_3,
    containerFormat: "jpeg",
    quality: 0.9,
    qualityPrioritization: camera?.supportsSpeedQualityPrioritization ? "speed" : "balanced",
  })

  useImperativeHandle(
    ref,
    () => ({
      takePhoto: async (flashMode) => {
        const { filePath } = await output.capturePhotoToFile({ flashMode }, {})
        return { path: filePath }
      },
    }),
    [output],
  )

  if (!camera) return null
  return (
    <Camera
      device={camera}
      outputs={[output]}
      constraints={hdr ? wideRange : []}
      isActive={isActive}
      zoom={zoom}
      enableLowLightBoost={lowLightBoost}
      // The application stands upright, and so do its photos.
      orientationSource="interface"
      resizeMode="cover"
      // Interruptions end by themselves, and `takePhoto` reports its own failures.
      onError={() => {}}
      style={style}
    />
  )
}

export default PhotoCamera
