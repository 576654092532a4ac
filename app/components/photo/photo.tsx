import { Image, type ImageProps } from "expo-image"
import { useReload } from "./use-reload"
import { useShownAddress } from "./use-shown-address"

type PhotoProps = Omit<ImageProps, "source"> & {
  /** Of any kind: of a server, of a file that the phone keeps, or the whole picture as a data address. */
  address?: string | null
}

/** Without a key of its own, a view keeps the former picture until the next one has come, and for ever where none does. */
const keyOf = (address?: string | null) =>
  // The end of an address tells it from others, and a whole picture is megabytes.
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
