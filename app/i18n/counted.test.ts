import { counted } from "./counted"
import { setLocaleLang } from "./language"

test.each([
  [0, "0 عميل"],
  [1, "عميل واحد"],
  [2, "عميلان"],
  [3, "3 عملاء"],
  [10, "10 عملاء"],
  [11, "11 عميلًا"],
  [99, "99 عميلًا"],
  [100, "100 عميل"],
  [102, "102 عميل"],
  [103, "103 عملاء"],
  [1211, "1211 عميلًا"],
])("Arabic counts %d clients as %s", async (count, text) => {
  await setLocaleLang("ar")
  expect(counted(count, "searchScreen.clients")).toBe(text)
})

test("English tells one from several where it has a text for one", async () => {
  await setLocaleLang("en")
  const categories = [0, 1, 2].map((count) =>
    counted(count, "workOrders.categories", { oneTx: "workOrders.category" }),
  )
  expect(categories).toEqual(["0 Categories", "1 Category", "2 Categories"])
  expect(counted(1, "SalesTransferScreen.items")).toBe("1 ITEMS")
})
