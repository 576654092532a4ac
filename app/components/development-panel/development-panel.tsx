import { useState, useSyncExternalStore } from "react"
import { ScrollView, View } from "react-native"
import { development } from "../../platform/development"
import { color } from "../../theme"
import { Button } from "../button"
import { FullWindow } from "../full-window"
import { Icon } from "../icon"
import { Pressable } from "../pressable"
import { Text } from "../text"

/**
 * Buttons that simulate events of the phone, such as a tapped push, and the log of calls to missing services.
 */
export const DevelopmentPanel = () => {
  const log = useSyncExternalStore(development.subscribe, development.log)
  return (
    <View style={{ gap: 16 }}>
      {development.events().map(({ name, samples }) => (
        <View key={name} style={{ gap: 6 }}>
          <Text preset="bold">{name}</Text>
          <View style={{ flexDirection: "row", flexWrap: "wrap", gap: 8 }}>
            {Object.entries(samples).map(([title, value]) => (
              <Button key={title} text={title} onPress={() => development.fire(name, value)} />
            ))}
          </View>
        </View>
      ))}
      <View style={{ gap: 4 }}>
        {log.map(({ name, value, time }, index) => (
          <Text key={log.length - index}>
            {new Date(time).toLocaleTimeString("en-GB")} {name} {JSON.stringify(value)}
          </Text>
        ))}
      </View>
    </View>
  )
}

/** Opens the panel over the current screen. */
export const DevelopmentPanelButton = () => {
  const [isOpen, setOpen] = useState(false)
  return (
    <>
      <Pressable
        role="button"
        aria-label="Development"
        onPress={() => setOpen(true)}
        style={{
          position: "absolute",
          top: "50%",
          end: 0,
          padding: 10,
          backgroundColor: color.light,
          opacity: 0.8,
        }}
      >
        <Icon name="construct" size={20} />
      </Pressable>
      {isOpen && (
        <FullWindow onBack={() => setOpen(false)}>
          <ScrollView
            style={{ backgroundColor: color.light }}
            contentContainerStyle={{ padding: 16, gap: 16 }}
          >
            <Button text="Close" onPress={() => setOpen(false)} />
            <DevelopmentPanel />
          </ScrollView>
        </FullWindow>
      )}
    </>
  )
}
