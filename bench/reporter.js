/** The benchmarks print their own results, so only failures are added. */
module.exports = class {
  onTestStart({ path }) {
    process.stdout.write(`\n${require("node:path").basename(path).split(".")[0]}\n`)
  }

  onTestResult(_test, { failureMessage }) {
    if (failureMessage) process.stderr.write(`${failureMessage}\n`)
  }

  getLastError() {}
}
