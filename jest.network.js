const { fetch, Headers, Request, Response, FormData, Blob } = globalThis
globalThis.nodeNetwork = { fetch, Headers, Request, Response, FormData, Blob }
