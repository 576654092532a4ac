/** The benchmarks print their own lines. What is left to say is what went wrong. */
module.exports = class {
  onTestStart({ path }) {
    process.stdout.write(`\n${require("node:path").basename(path).split(".")[0]}\n`)
  }

  onTestResult(_test, { failureMessage }) {
    if (failureMessage) process.stderr.write(`${failureMessage}\n`)
  }

  getLastError() {}
}
