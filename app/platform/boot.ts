import "react-native-gesture-handler"
// The phone may start the closed application only to deliver a position: its handler is defined in here.
import "./location"
import "./time-zone"
