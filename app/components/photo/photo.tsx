import { Image, type ImageProps } from "expo-image"
import { useReload } from "./use-reload"
import { useShownAddress } from "./use-shown-address"

type PhotoProps = Omit<ImageProps, "source"> & {
  /** The address of a picture on a server or on the phone, or the whole picture as a data address. */
  address?: string | null
}

/**
 * Without a new key, a view keeps the old picture until the new one has loaded, and for ever if that fails.
 */
const keyOf = (address?: string | null) =>
  // The end is enough to distinguish addresses, and a data address has megabytes.
  address?.slice(-100)

export const Photo = ({ address, onError, ...rest }: PhotoProps) => {
  const reload = useReload(address)
  return (
    <Image
      key={reload.key}
      {...rest}
      source={useShownAddress(address)}
      recyclingKey={keyOf(address) || "none"}
      onError={(event) => {
        reload.onError()
        onError?.(event)
      }}
    />
  )
}
