// Jest has no `import()`. This key asks Babel's own transformation for `require` in its place.
const lazyImports = () => ({ pre: (file) => file.set("@babel/plugin-proposal-dynamic-import", true) })

module.exports = (api) => {
  api.cache(true)
  return { presets: ["babel-preset-expo"], env: { test: { plugins: [lazyImports] } } }
}
