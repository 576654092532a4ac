import type { TextInputProps } from "react-native"
import { color } from "../../theme"
import { TextInput } from "./text-input"

/** A plain search field, without autocorrection. The caller styles its box. */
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
