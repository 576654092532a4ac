import { plannedStore } from "../store-model"

export const BluetoothMangerModel = plannedStore("BluetoothManger")
