const { sandboxInjectedGlobals } = require("../../../../bench/jest.config")

// Like all tests, and as fast as the benchmarks.
module.exports = { ...require("../../../../jest.config"), rootDir: "../../../..", sandboxInjectedGlobals }
