import { useState } from "react"
import { StyleSheet, View } from "react-native"
import { Icon } from "../../../components/icon"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { color } from "../../../theme"

type NodeProps = { name: string; value: unknown }

const isBranch = (value: unknown): value is object => typeof value === "object" && value !== null
/** Small objects are open from the start, so that the back office's message can be read at once. */
const isSmall = (value: object) => Object.keys(value).length <= 4
/** How many entries of a long list are shown at first, and added with each press on "more". */
const pageSize = 50

/** A JSON value as a tree whose branches open and close. */
export const JsonTree = ({ value }: { value: unknown }) =>
  isBranch(value) ? <Entries of={value} /> : <Text selectable>{String(value)}</Text>

const Entries = ({ of }: { of: object }) => {
  const [count, setCount] = useState(pageSize)
  const entries = Object.entries(of)
  const more = entries.length - count
  return (
    <>
      {entries
        .slice(0, count)
        .map(([name, value]) =>
          isBranch(value) && Object.keys(value).length > 0 ? (
            <Branch key={name} name={name} value={value} />
          ) : (
            <Leaf key={name} name={name} value={value} />
          ),
        )}
      {more > 0 && (
        <Pressable role="button" onPress={() => setCount(count + pageSize)} style={styles.toggle}>
          <Text style={styles.name}>{`+${more}`}</Text>
        </Pressable>
      )}
    </>
  )
}

const Branch = ({ name, value }: NodeProps & { value: object }) => {
  const [isOpen, setIsOpen] = useState(isSmall(value))
  return (
    <View>
      <Pressable
        role="button"
        aria-expanded={isOpen}
        onPress={() => setIsOpen(!isOpen)}
        style={styles.toggle}
      >
        <Icon name={isOpen ? "chevron-down" : "chevron-forward"} size={14} color={color.palette.MainGray} />
        <Text style={styles.name}>{name}</Text>
        <Text style={styles.size}>{Object.keys(value).length}</Text>
      </Pressable>
      {isOpen && (
        <View style={styles.inside}>
          <Entries of={value} />
        </View>
      )}
    </View>
  )
}

const Leaf = ({ name, value }: NodeProps) => (
  <View style={styles.leaf}>
    <Text style={styles.name}>{name}</Text>
    <Text selectable style={styles.value}>
      {isBranch(value) ? JSON.stringify(value) : String(value)}
    </Text>
  </View>
)

const styles = StyleSheet.create({
  toggle: { flexDirection: "row", alignItems: "center", gap: 8, minHeight: 44 },
  inside: { paddingStart: 16, borderStartWidth: 1, borderStartColor: color.line },
  leaf: { flexDirection: "row", gap: 12, paddingVertical: 4 },
  name: { fontSize: 13, color: color.palette.DarkMainGrey },
  size: { fontSize: 12, color: color.palette.MainGray },
  value: { flex: 1, fontSize: 13 },
})
