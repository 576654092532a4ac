import { database } from "../database/records"
import { openTestDatabase } from "../database/testing"
import { files } from "../platform/files"
import { keepFile, listKeptFiles } from "../utils/kept-files"
import { sweepFiles } from "./kept-files-helper"

test("a start deletes the files that nobody names, wherever the others are named", async () => {
  await openTestDatabase()
  const [waiting, halfFilled, listed, answered, _unwanted] = await Promise.all(
    Array.from({ length: 5 }, async (_, index) =>
      keepFile(await files.download("data:image/jpeg;base64,/9j/", `${index}.jpg`)),
    ),
  )
  const db = database()
  const photo = (uri?: string) => JSON.stringify([{ _id: "1", uri }])
  db.save("UnSynced", { sync_id: "1", payload: photo(waiting), type: "form", url: "", method: "", time: 1 })
  db.save("BeforeAfter", { _id: "1", start_media: photo(halfFilled) })
  db.save("PlanoGram", { id: "1", planoGramImages: [listed!] })
  db.save("Sources", { _id: "1", source_id: "1", values: JSON.stringify({ value: photo(answered) }) })

  await sweepFiles()
  expect((await listKeptFiles()).toSorted()).toEqual([waiting, halfFilled, listed, answered].toSorted())
  db.clear()
  await sweepFiles()
  expect(await listKeptFiles()).toEqual([])
})
