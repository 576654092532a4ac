// Benchmarks run like tests, so that they can use every part of the application.
module.exports = {
  ...require("../jest.config"),
  rootDir: "..",
  testMatch: ["<rootDir>/bench/**/*.bench.ts?(x)"],
  testTimeout: 600_000,
  // The started application doesn't end by itself, and packages print warnings.
  forceExit: true,
  silent: true,
  reporters: ["<rootDir>/bench/reporter.js"],
  // Otherwise Jest looks up each use of these globals, which takes a hundred times as long.
  sandboxInjectedGlobals: [
    "Array",
    "Date",
    "Int32Array",
    "JSON",
    "Map",
    "Math",
    "Number",
    "Object",
    "Promise",
    "Set",
    "String",
    "Symbol",
    "Uint8Array",
    "WeakMap",
  ],
}
