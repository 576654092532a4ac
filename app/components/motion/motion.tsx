import type { ReactNode } from "react"
import Animated, { type CSSAnimationKeyframes } from "react-native-reanimated"

const motions = {
  rotate: { from: { transform: [{ rotate: "0deg" }] }, to: { transform: [{ rotate: "360deg" }] } },
  pulse: {
    "0%": { transform: [{ scale: 1 }] },
    "50%": { transform: [{ scale: 1.2 }] },
    "100%": { transform: [{ scale: 1 }] },
  },
  bounce: {
    "0%": { transform: [{ translateY: 0 }] },
    "20%": { transform: [{ translateY: 0 }] },
    "40%": { transform: [{ translateY: -30 }] },
    "55%": { transform: [{ translateY: 0 }] },
    "70%": { transform: [{ translateY: -15 }] },
    "80%": { transform: [{ translateY: 0 }] },
    "100%": { transform: [{ translateY: 0 }] },
  },
  bounceIn: {
    "0%": { opacity: 0, transform: [{ scale: 0.3 }] },
    "40%": { opacity: 1, transform: [{ scale: 1.1 }] },
    "60%": { opacity: 1, transform: [{ scale: 0.9 }] },
    "100%": { opacity: 1, transform: [{ scale: 1 }] },
  },
  bounceOut: {
    "0%": { opacity: 1, transform: [{ scale: 1 }] },
    "40%": { opacity: 1, transform: [{ scale: 0.9 }] },
    "60%": { opacity: 1, transform: [{ scale: 1.1 }] },
    "100%": { opacity: 0, transform: [{ scale: 0.3 }] },
  },
} satisfies Record<string, CSSAnimationKeyframes>

export type MotionName = keyof typeof motions

/** Moves its content in an endless loop, without work for the JavaScript thread. */
export const Motion = ({
  name,
  cycleMs,
  timing = name === "rotate" ? "linear" : "ease-in-out",
  children,
}: {
  name: MotionName
  cycleMs: number
  timing?: "linear" | "ease-in-out"
  children: ReactNode
}) => (
  <Animated.View
    style={{
      animationName: motions[name],
      animationDuration: cycleMs,
      animationIterationCount: "infinite",
      animationTimingFunction: timing,
    }}
  >
    {children}
  </Animated.View>
)
