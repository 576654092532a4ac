const { withAppBuildGradle } = require("expo/config-plugins")

const explanation = [
  "A release needs a key of your own: whoever has the key can replace the application on every phone.",
  "Make one with: keytool -genkeypair -keystore orvanta.keystore -alias orvanta -keyalg RSA -keysize 4096 -validity 10000",
  "Then set ORVANTA_KEYSTORE to its whole path, ORVANTA_KEYSTORE_PASSWORD and, if it isn't 'orvanta', ORVANTA_KEY_ALIAS.",
  "Keep both for as long as the application lives: an update with another key can't be installed.",
]

/** Added after the settings of the template, which sign releases with a key that is public. */
const signing = `
// The company's own key, from the settings of the build. Its password stands in no file.
def releaseKeystore = System.getenv('ORVANTA_KEYSTORE')
def releasePassword = System.getenv('ORVANTA_KEYSTORE_PASSWORD')
android {
    signingConfigs {
        release {
            storeFile releaseKeystore ? new File(releaseKeystore) : null
            storePassword releasePassword
            keyAlias System.getenv('ORVANTA_KEY_ALIAS') ?: 'orvanta'
            keyPassword releasePassword
        }
    }
    buildTypes {
        release {
            signingConfig signingConfigs.release
        }
    }
}
gradle.taskGraph.whenReady { graph ->
    def isRelease = graph.allTasks.any { it.project == project && it.name ==~ /(assemble|bundle|package|install).*Release/ }
    if (isRelease && !(releaseKeystore && releasePassword)) {
        throw new GradleException("""${explanation.join("\n")}""")
    }
}
`

/** Android releases are signed with the company's own key, and with no other. */
module.exports = (config) =>
  withAppBuildGradle(config, ({ modResults, ...rest }) => {
    const contents = modResults.contents.replace(signing, "") + signing
    return { ...rest, modResults: { ...modResults, contents } }
  })
