import "react-native-gesture-handler"
// A phone starts the closed application for a position alone, and looks for who takes it right here.
import "./location"
