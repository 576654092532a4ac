import { createReadStream, existsSync, readFileSync, statSync } from "node:fs"
import { createServer } from "node:http"
import type { AddressInfo } from "node:net"
import { extname, join, normalize } from "node:path"

const types: Record<string, string> = {
  ".css": "text/css",
  ".html": "text/html; charset=utf-8",
  ".ico": "image/x-icon",
  ".jpg": "image/jpeg",
  ".js": "text/javascript",
  ".json": "application/json",
  ".png": "image/png",
  ".svg": "image/svg+xml",
  ".ttf": "font/ttf",
  ".wasm": "application/wasm",
}

/** Serves the built application to browsers and tells it where its back office is. */
export async function servePages(folder: string, backOfficePort: number, port: number, host: string) {
  // A phone in the network can open the page, too: it finds the back office on the host that served the page.
  const settings = `<script>globalThis.orvantaSettings={backOffice:location.protocol+"//"+location.hostname+":${backOfficePort}"}</script>`
  const page = readFileSync(join(folder, "index.html"), "utf8").replace("<head>", `<head>${settings}`)

  const server = createServer((request, response) => {
    const { pathname } = new URL(request.url ?? "/", "http://page")
    const file = join(folder, normalize(decodeURIComponent(pathname)))
    if (pathname === "/" || pathname === "/index.html" || !existsSync(file) || statSync(file).isDirectory()) {
      response.writeHead(extname(pathname) && pathname !== "/index.html" ? 404 : 200, {
        "content-type": types[".html"],
        "cache-control": "no-store",
      })
      response.end(page)
      return
    }
    // Built files carry a hash of their content in their names.
    const isHashed = /[.-][0-9a-f]{32}\./.test(file)
    response.writeHead(200, {
      "content-type": types[extname(file)] ?? "application/octet-stream",
      "cache-control": isHashed ? "public, max-age=31536000, immutable" : "no-cache",
    })
    createReadStream(file).pipe(response)
  })
  return listen(server, port, host)
}

/** Takes the port if it is free, else any other. */
function listen(server: ReturnType<typeof createServer>, port: number, host: string) {
  return new Promise<{ port: number; close(): void }>((started, failed) => {
    server.once("error", (error: NodeJS.ErrnoException) => {
      if (error.code !== "EADDRINUSE" || port === 0) return failed(error)
      listen(server, 0, host).then(started, failed)
    })
    server.listen(port, host, () =>
      started({
        port: (server.address() as AddressInfo).port,
        close() {
          server.close()
          server.closeAllConnections()
        },
      }),
    )
  })
}
