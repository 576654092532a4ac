const { fetch, Headers, Request, Response, FormData, Blob, structuredClone } = globalThis
globalThis.nodeNetwork = { fetch, Headers, Request, Response, FormData, Blob, structuredClone }
