const { getDefaultConfig } = require('expo/metro-config')
const { writeLicenses } = require('./scripts/licenses.cjs')

writeLicenses()
const config = getDefaultConfig(__dirname)
const { getTransformOptions } = config.transformer

/**
 * A module runs when it is first used: else every screen there is would run before the first one shows. One that has
 * to run early says so with an import that takes nothing from it.
 */
config.transformer.getTransformOptions = async (...about) => {
  const { transform, ...others } = await getTransformOptions(...about)
  return { ...others, transform: { ...transform, inlineRequires: true } }
}

module.exports = config
