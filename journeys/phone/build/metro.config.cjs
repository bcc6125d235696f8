// The app's own bundle, but for two packages whose work is done by native code on a thread of its own.
const { existsSync } = require('node:fs')
const { join } = require('node:path')
const { getDefaultConfig } = require('expo/metro-config')

const project = join(__dirname, '../../..')
const own = ['metro.config.js', 'metro.config.cjs'].map(name => join(project, name)).find(existsSync)
const config = own ? require(own) : getDefaultConfig(project)

const STAND_INS = {
  'react-native-reanimated': join(__dirname, 'reanimated.js'),
  'react-native-worklets': join(__dirname, 'worklets.js'),
}
// `entry.js` brings the real ones too, so that the phone's compiler sees all that ships
const KEPT = /(entry\.js|node_modules[\\/]react-native-(reanimated|worklets)[\\/].*)$/

const { resolveRequest } = config.resolver
config.resolver.resolveRequest = (context, name, platform) =>
  STAND_INS[name] && !KEPT.test(context.originModulePath)
    ? { type: 'sourceFile', filePath: STAND_INS[name] }
    : (resolveRequest ?? context.resolveRequest)(context, name, platform)
module.exports = config
