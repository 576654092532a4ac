import type { TextInputProps } from "react-native"
import { color } from "../../theme"
import { TextInput } from "./text-input"

/** The plain field of a search: what is typed is looked for as it stands. The look of its box is its owner's. */
export const SearchInput = ({ placeholder, ...rest }: TextInputProps) => (
  <TextInput
    role="searchbox"
    aria-label={placeholder}
    placeholder={placeholder}
    placeholderTextColor={color.palette.grey_500}
    autoCorrect={false}
    autoCapitalize="none"
    autoComplete="off"
    returnKeyType="search"
    {...rest}
  />
)
