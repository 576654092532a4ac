import type { RefObject } from "react"
import type { View } from "react-native"

export type CaptureOptions = {
  /** 0 to 1. */
  quality?: number
  /** Of the picture, in pixels. Without a size it has as many pixels as the view has on the screen. */
  size?: { width: number; height: number }
  /** The beginning of the file's name, where the platform supports it. */
  name?: string
}

/**
 * Takes a JPEG of a view and answers the file's path. The view needs `collapsable={false}`, and pictures in
 * it must be React Native's own: those of expo-image can't be captured.
 */
export type CaptureJpeg = (view: RefObject<View | null>, options?: CaptureOptions) => Promise<string>
