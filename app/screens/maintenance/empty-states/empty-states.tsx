import type { ComponentProps, ReactNode } from "react"
import Svg, { Circle, G, Line, Path, Rect } from "react-native-svg"
import { tailwindPalette } from "../../../theme"

type SvgProps = ComponentProps<typeof Svg>

const { 200: light, 300: middle, 400: dark } = tailwindPalette.gray

const Drawing = ({
  size: [width, height],
  ...rest
}: SvgProps & { size: [width: number, height: number] }) => (
  <Svg aria-hidden width={width} height={height} viewBox={`0 0 ${width} ${height}`} fill="none" {...rest} />
)

/** Three rows that fade downwards, each with a disc, an icon and two bars. */
const FadingRows = ({ glyph, ...rest }: SvgProps & { glyph: ReactNode }) => (
  <Drawing size={[137, 152]} {...rest}>
    {[dark, middle, light].map((shade, row) => (
      <G key={shade} y={row * 56}>
        <Circle cx={20} cy={20} r={20} fill={shade} />
        {glyph}
        <Rect x={47} y={9} width={90} height={8} rx={4} fill={shade} />
        <Rect x={47} y={26} width={64} height={3} rx={1.5} fill={shade} />
      </G>
    ))}
  </Drawing>
)

const joinedRings = (
  <G stroke={tailwindPalette.white} strokeWidth={2}>
    <Path d="M17 17 L14 23 M23 17 L26 23 M17 27 H23" />
    <Circle cx={20} cy={13} r={3.5} />
    <Circle cx={13} cy={27} r={3.5} />
    <Circle cx={27} cy={27} r={3.5} />
  </G>
)

const mapPin = (
  <Path
    d="M20 9 a8 8 0 0 1 8 8 c0 6 -8 14 -8 14 s-8 -8 -8 -14 a8 8 0 0 1 8 -8 Z m0 5 a3 3 0 1 0 0 6 a3 3 0 1 0 0 -6 Z"
    fill={tailwindPalette.white}
    fillRule="evenodd"
  />
)

export const EmptyAssetIcon = (props: SvgProps) => <FadingRows glyph={joinedRings} {...props} />

export const EmptyLocationIcon = (props: SvgProps) => <FadingRows glyph={mapPin} {...props} />

const Sheet = ({ firstSquare }: { firstSquare: ReactNode }) => (
  <>
    <Rect width={104} height={132} rx={8} fill={tailwindPalette.white} stroke={middle} strokeWidth={2} />
    {[24, 60, 96].map((y, row) => (
      <G key={y} y={y}>
        {row === 0 && firstSquare ? firstSquare : <Rect x={12} width={14} height={14} rx={3} fill={middle} />}
        <Rect x={38} y={1} width={52} height={4} rx={2} fill={middle} />
        <Rect x={38} y={10} width={36} height={3} rx={1.5} fill={light} />
      </G>
    ))}
  </>
)

/** Two list sheets and a plus sign. */
export const EmptyWorkRequestIcon = (props: SvgProps) => (
  <Drawing size={[194, 175]} opacity={0.56} {...props}>
    <G transform="translate(16 36) rotate(-14)">
      <Sheet firstSquare={null} />
    </G>
    <G transform="translate(62 20)">
      <Sheet firstSquare={<Rect x={10} y={-2} width={18} height={18} rx={4} fill={dark} />} />
    </G>
    <Circle cx={164} cy={145} r={26} fill={tailwindPalette.gray[600]} />
    <Path
      d="M164 133 V157 M152 145 H176"
      stroke={tailwindPalette.white}
      strokeWidth={4}
      strokeLinecap="round"
    />
  </Drawing>
)

/** Five steps in a row, the first one taken. */
export const EmptyWorkOrderIcon = (props: SvgProps) => (
  <Drawing size={[308, 54]} {...props}>
    <Rect width={54} height={54} rx={10} fill={dark} />
    <Circle cx={27} cy={27} r={11.5} fill={tailwindPalette.white} />
    {[63.5, 126.5, 190.5, 254.5].map((left) => (
      <G key={left} x={left}>
        <Rect x={1} y={1} width={52} height={52} rx={9} stroke={middle} strokeWidth={2} />
        <Circle cx={27} cy={27} r={11.5} fill={light} />
      </G>
    ))}
  </Drawing>
)

/** Messages of different lengths, each beside its writer. */
export const EmptyCommentsIcon = (props: SvgProps) => (
  <Drawing size={[138, 211]} {...props}>
    {[103, 67, 86].map((length, row) => (
      <Line
        key={length}
        x1={103 - length + 7}
        x2={96}
        y1={13.5 + row * 38}
        y2={13.5 + row * 38}
        stroke={light}
        strokeWidth={14}
        strokeLinecap="round"
      />
    ))}
    <Rect x={17} y={125} width={86} height={86} rx={10} fill={light} />
    {[13.5, 51.5, 89.5, 138.5].map((y) => (
      <Circle key={y} cx={124.5} cy={y} r={13.5} fill={middle} />
    ))}
  </Drawing>
)
