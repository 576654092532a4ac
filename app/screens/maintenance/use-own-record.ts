import { reaction } from "mobx"
import { useCallback, useEffect, useRef } from "react"
import { useNavigation } from "../../components/navigating"
import { useSelection } from "../../components/screen-client"
import { type RootStore, useStores } from "../../models"
import { reporting } from "../../utils"

type Store = RootStore["serviceStore"]
type Named = { readonly _id?: string }
type Kind<Item extends Named> = {
  readonly of: (store: Store) => Item
  readonly select: (store: Store, item: Item) => void
  /** Fetches a record again when its screen is uncovered. */
  readonly refresh: (store: Store, _id: string) => unknown
  /** Called when the last screen about such a record closes. */
  readonly close?: (store: Store) => void
  /** The records of all open screens. The last one belongs to the top screen. */
  readonly opened: { readonly current: Item }[]
}

export const openOrder: Kind<Store["selectedWorkOrder"]> = {
  of: (store) => store.selectedWorkOrder,
  select: (store, order) => store.updateSelectedWorkOrder(order),
  refresh: (store) => store.refreshOpenOrder(),
  close: (store) => store.resetStore(),
  opened: [],
}
export const openRequest: Kind<Store["selectedWorkRequest"]> = {
  of: (store) => store.selectedWorkRequest,
  select: (store, request) => store.updateSelectedWorkRequest(request),
  refresh: (store, _id) => reporting("returning to a work request", () => store.getWorkRequestById(_id)),
  opened: [],
}
export const openAsset: Kind<Store["selectedAsset"]> = {
  of: (store) => store.selectedAsset,
  select: (store, asset) => store.updateSelectedAsset(asset),
  refresh: (store, _id) => reporting("returning to an asset", () => store.getAssetById(_id)),
  opened: [],
}
export const openUnit: Kind<Store["selectedAssetUnit"]> = {
  of: (store) => store.selectedAssetUnit,
  select: (store, unit) => store.updateSelectedAssetUnit(unit),
  refresh: (store, _id) => reporting("returning to an asset unit", () => store.getAssetUnitById(_id)),
  opened: [],
}
export const openLocation: Kind<Store["selectedClientLocation"]> = {
  of: (store) => store.selectedClientLocation,
  select: (store, location) => store.updateSelectedClientLocation(location),
  refresh: (store, _id) => reporting("returning to a location", () => store.getClientLocationById(_id)),
  opened: [],
}

/**
 * Keeps a screen, and those above it, about its own record, such as a work order. A notification can open
 * another record above it: when that one closes, this one is selected again.
 */
export const useOwnRecord = <Item extends Named>(kind: Kind<Item>) => {
  const { serviceStore } = useStores()
  const navigation = useNavigation()
  const own = useRef(kind.of(serviceStore))
  // Sales documents refer to the open work order. If that has changed, navigation must not return to this
  // screen, but open a new one.
  const order = useRef(serviceStore.selectedWorkOrder._id)
  useSelection(
    useCallback(() => {
      const isOfOther = !Object.is(kind, openOrder) && serviceStore.selectedWorkOrder._id !== order.current
      return isOfOther || kind.of(serviceStore)._id !== own.current._id
    }, [kind, serviceStore]),
  )

  useEffect(() => {
    const { opened } = kind
    opened.push(own)
    const stopFollowing = reaction(
      () => kind.of(serviceStore),
      (item) => {
        if (item._id === own.current._id || navigation.isFocused()) own.current = item
      },
    )
    return () => {
      stopFollowing()
      opened.splice(opened.indexOf(own), 1)
      const beneath = opened.at(-1)?.current
      if (!beneath?._id) return kind.close?.(serviceStore)
      if (beneath._id === kind.of(serviceStore)._id) return
      kind.close?.(serviceStore)
      kind.select(serviceStore, beneath)
      void kind.refresh(serviceStore, beneath._id)
    }
  }, [kind, navigation, serviceStore])
  return own
}
