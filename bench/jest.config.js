// Benchmarks run like tests, so that they can use every part of the application.
module.exports = {
  ...require("../jest.config"),
  rootDir: "..",
  testMatch: ["<rootDir>/bench/**/*.bench.ts?(x)"],
  testTimeout: 600_000,
  // A whole application that was started goes on working, and packages have their remarks.
  forceExit: true,
  silent: true,
  reporters: ["<rootDir>/bench/reporter.js"],
  // Otherwise each use of one costs a look-up through Jest, a hundred times the ordinary price.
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
