/*
 * Measures two things in a browser: the memory for printing a stock of 500 products, against the
 * size of the printed picture, and the time to open the balance of a client with 2,000 invoices,
 * against one with 20. Each page signs in under a namespace of its own, so their records stay
 * apart. The memory is that of the browser's processes as the operating system reports it, polled
 * while the printout is made.
 */
import { execFileSync } from "node:child_process"
import type { Page } from "@playwright/test"
import { chooseClient, control, openSearch, recordsOf, signIn, startDay, texts } from "../e2e/steps"
import { startApp } from "./browser"
import { compare } from "./compare"

const newPage = startApp(4592)
const { bluetooth, clientDetails, common } = texts.en
/**
 * More than one button in the page can have the same name; the last one is pressed.
 */
const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).last().click()

const phone = async (namespace: string) => {
  const page = await newPage()
  await signIn(page, { namespace })
  await startDay(page)
  return page
}

/** The memory of this benchmark's browser, in megabytes. */
const memory = () => {
  const processes = execFileSync("ps", ["-A", "-o", "pid=,ppid=,rss=,comm="], { encoding: "utf8" })
    .trim()
    .split("\n")
    .map((line) => line.trim().split(/\s+/))
  // Grows while the list is read, so that indirect children count too. If this process is 100, and
  // it started 120, which started 130, then 120 is added first and 130 is found through it.
  const own = new Set([`${process.pid}`])
  let sum = 0
  // A process has a higher number than the one that started it.
  for (const [id = "", parent = "", size = "", name = ""] of processes) {
    if (!own.has(parent)) continue
    own.add(id)
    // `ps` gives the resident size in kilobytes. Other children, such as `ps` itself, are followed
    // but not added.
    if (name.startsWith("chrom")) sum += Number(size) / 1024
  }
  return sum
}

/** Prints the van's stock. Answers the most memory that this took beyond that of the open application. */
const printInventory = async (page: Page) => {
  const before = memory()
  let most = before
  // A peak shorter than the pause between two readings can be missed, so the answer is a lower
  // bound.
  const watch = setInterval(() => {
    most = Math.max(most, memory())
  }, 50)
  await page.evaluate('navigationRef.navigate("printScreen", { type: "inventory" })')
  await page.locator("[aria-busy=true]").first().waitFor({ state: "detached", timeout: 300_000 })
  await press(page, bluetooth.print)
  const printout = page.getByRole("img", { name: "Printout" })
  await printout.waitFor({ timeout: 300_000 })
  // Stops before the printout is closed, so that only the printing is watched.
  clearInterval(watch)
  await printout.click()
  await press(page, common.back)
  return most - before
}

compare(
  "memory to print a stock of 500 products, to its picture",
  4,
  async () => {
    const page = await phone("bench-stock")
    await page.evaluate('navigationRef.navigate("foundDevices")')
    await page.getByRole("button", { name: bluetooth.H }).click()
    await page.getByRole("button", { name: `${bluetooth.print} Receipt printer` }).waitFor()
    await press(page, common.back)
    await page.evaluate(`stores.salesStore.showStock(Array.from({ length: 500 }, (_, index) => ({
      variant_id: String(index), product_name: "Sparkling water " + index, variant_name: "Bottle of 500 ml", qty: index,
    })), Date.now())`)
    // The first printout also loads the code for printing.
    await printInventory(page)
    // Reads the size from the last printout logged, so one must have been printed before this.
    const { width, height } = await page.evaluate<{ width: number; height: number }>(
      'development.logged("printout").at(-1)',
    )
    // An uncompressed picture takes four bytes for each pixel: 1,024 by 1,024 pixels make 4 MB.
    return { bare: () => (width * height * 4) / 2 ** 20, ours: () => printInventory(page) }
  },
  3,
  "MB",
)

/** Opens a client with this many invoices. Answers a function that opens the balance. */
const clientWith = async (invoices: number) => {
  const namespace = `bench-invoices-${invoices}`
  const page = await phone(namespace)
  const [{ id, name }] = await recordsOf(page, namespace, "clients")
  // The first invoice is the pattern for all the new ones. Its `_id` is left out, because the
  // copies can't share one.
  const [{ _id, ...invoice }] = await recordsOf(page, namespace, `invoices`)
  for (let count = 0; count < invoices; count++)
    await control(page, namespace, "POST data/invoices", { ...invoice, client_id: id })
  await openSearch(page)
  await chooseClient(page, name)
  return async () => {
    await press(page, clientDetails.clientBalance)
    // The copies have the same serial number as their pattern, so many links match and the first
    // one is enough.
    await page.getByRole("link", { name: invoice.serial_number.formatted }).first().waitFor()
    // Returns to the client, where the next round has to start.
    await press(page, common.back)
  }
}

compare(
  "opening the balance of a client with 2,000 invoices, to 20",
  1.5,
  async () => ({ bare: await clientWith(20), ours: await clientWith(2000) }),
  7,
)
