import { Image, type ImageProps } from "expo-image"
import { useShownAddress } from "./use-shown-address"

type PhotoProps = Omit<ImageProps, "source"> & {
  /** Of any kind: of a server, of a file that the phone keeps, or the whole picture as a data address. */
  address?: string | null
}

export const Photo = ({ address, ...rest }: PhotoProps) => (
  <Image {...rest} source={useShownAddress(address)} />
)
