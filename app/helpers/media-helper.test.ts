import { recordIds } from "../database/record-ids"
import { database } from "../database/records"
import { openTestDatabase } from "../database/testing"
import { files } from "../platform/files"
import { downloadFile } from "../utils/media-folder"
import { MediaHelper } from "./media-helper"

const file = (_id: string, url: string, path?: string) => ({ _id, name: "Prices", url, path })

beforeEach(async () => {
  const db = await openTestDatabase()
  const assigned_media = [
    file("good", "data:,good#x.PDF?page=1"),
    file("renewed", "nowhere:/x.png", "file:///old/place/kept.png"),
    file("unknown", "data:,video#x.mp4"),
  ]
  const required = { active: true, createdAt: "", updatedAt: "" }
  db.save("Product", { _id: "labneh", name: "Labneh", assigned_media, ...required })
  db.save("Product", { _id: "cheese", name: "Cheese", ...required })
  db.save("Client", { client_id: "shop", name: "Shop", assigned_products: ["cheese", "gone", "labneh"] })
  db.save("Visit", { _id: recordIds.CURRENT_VISIT_ID, visit_id: "v", visit_client: { client_id: "shop" } })
})

test("files come whatever their address looks like, and a failed download leaves the earlier copy", async () => {
  const media = new MediaHelper()
  const [cheese, labneh] = await media.getAssignedProducts()
  expect([cheese?.name, labneh?.name]).toEqual(["Cheese", "Labneh"])
  const failed = await media.saveMediaToStorage(labneh?.assigned_media ?? [], () => {})
  expect(failed.map(({ _id }) => _id)).toEqual(["renewed"])
  const paths = database()
    .list("MediaMeta")
    .map(({ path }) => path)
  expect(paths).toEqual([expect.stringContaining("good.pdf"), "file:///old/place/kept.png", null])
  expect(Buffer.from(await files.readAsBytes(paths[0] ?? "")).toString()).toBe("good")
})

test("a file that has vanished from the phone can be downloaded again", async () => {
  const media = new MediaHelper()
  const download = async () => {
    const files = (await media.getAssignedProducts())[1]?.assigned_media.slice(0, 1) ?? []
    await media.saveMediaToStorage(files, () => {})
    return database().get("MediaMeta", "good")!
  }
  const downloaded = await download()
  expect(await media.isStillHere(downloaded)).toBe(true)
  await files.delete(downloaded.path ?? "")
  expect(await media.isStillHere(downloaded)).toBe(false)
  expect(database().get("MediaMeta", "good")?.path).toBeNull()
  expect(await media.isStillHere(await download())).toBe(true)
})

test("each opening counts, until the visit ends", async () => {
  const media = new MediaHelper()
  for (let time = 0; time < 2; time++) await media.clickItem("good")
  expect(database().get("MediaMeta", "good")?.clicked).toBe(2)
  await media.resetMedia()
  expect(database().get("MediaMeta", "good")?.clicked).toBe(0)
})

test("files whose long names begin alike are kept apart", async () => {
  const long = (_id: string, url: string) => ({ ...file(_id, url), name: "Catalogue ".repeat(12) })
  const download = ({ _id, name, url }: ReturnType<typeof long>) => downloadFile({ _id, name, url }, () => {})
  const paths = [
    await download(long("a1a1a1a1a1a1a1a1a1a1a1a1", "data:,one#.pdf")),
    await download(long("a1a1a1a1a1a1a1a1a1a1a1a2", "data:,two#.pdf")),
  ]
  const contents = await Promise.all(paths.map((path) => files.readAsBytes(path)))
  expect(contents.map((bytes) => Buffer.from(bytes).toString())).toEqual(["one", "two"])
})
