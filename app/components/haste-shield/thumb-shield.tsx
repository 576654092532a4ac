import { useEffect, useState } from "react"
import { StyleSheet, useWindowDimensions, View } from "react-native"
import { isRTL } from "../../i18n"
import { doublePressMs, onClosing, type Press } from "../../utils/double-press"

const thumbWidth = 48

/**
 * After something has closed, covers the place of the press that closed it: the second tap of a double press
 * would hit what is beneath. Everything else can be pressed at once.
 */
export const ThumbShield = () => {
  const [press, setPress] = useState<Press>()
  const { width } = useWindowDimensions()
  useEffect(() => onClosing(setPress), [])
  useEffect(() => {
    if (!press) return
    const timer = setTimeout(() => setPress(undefined), press.at + doublePressMs - Date.now())
    return () => clearTimeout(timer)
  }, [press])
  if (!press) return null
  const { pageX, pageY } = press.place ?? {}
  const isAnywhere = pageX === undefined || pageY === undefined
  const place = isAnywhere
    ? StyleSheet.absoluteFill
    : {
        ...styles.thumb,
        start: (isRTL() ? width - pageX : pageX) - thumbWidth / 2,
        top: pageY - thumbWidth / 2,
      }
  return <View collapsable={false} style={place} />
}

const styles = StyleSheet.create({ thumb: { position: "absolute", width: thumbWidth, height: thumbWidth } })
