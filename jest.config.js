const base = require("jest-expo/android/jest-preset")

module.exports = {
  preset: "jest-expo/android",
  testMatch: ["<rootDir>/{app,back-office,scripts}/**/*.test.ts?(x)"],
  resolver: "react-native-worklets/jest/resolver.js",
  setupFiles: [...base.setupFiles, "react-native-gesture-handler/jestSetup.js"],
  setupFilesAfterEnv: ["<rootDir>/jest.setup.js"],
  // Packages whose "react-native" entry is an ES module must go through babel too.
  transformIgnorePatterns: base.transformIgnorePatterns.map((pattern) => pattern.replace("(?!", "(?!mobx|")),
}
