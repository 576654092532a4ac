const { sandboxInjectedGlobals } = require("../../../../bench/jest.config")

// The configuration of all tests, with the fast globals of the benchmarks.
module.exports = { ...require("../../../../jest.config"), rootDir: "../../../..", sandboxInjectedGlobals }
