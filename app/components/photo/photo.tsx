import { Image, type ImageProps } from "expo-image"
import { useState } from "react"
import { lightAddressOf } from "../../utils/files"

type PhotoProps = Omit<ImageProps, "source"> & {
  /** Of any kind. For a data URI, the file that it was made of shows as long as it is there. */
  address?: string
}

/** Shows a photo with as little memory as possible. */
export const Photo = ({ address = "", onError, ...rest }: PhotoProps) => {
  const light = lightAddressOf(address)
  const [missing, setMissing] = useState<string>()
  const isMissing = missing === light
  return (
    <Image
      {...rest}
      source={isMissing ? address : light}
      onError={(event) => {
        // The phone clears its temporary files when it runs out of space.
        if (light !== address && !isMissing) setMissing(light)
        else onError?.(event)
      }}
    />
  )
}
