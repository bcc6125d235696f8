import { app, device, loadApplication } from '../platform/device'
import type { AppDetails } from './records/app'
import { APP_VERSION } from './requestHeaders'

/** What a report says about the app and the phone. */
export interface AppInfo {
  version: string
  build: string | null
  /** YYYY-MM-DD */
  buildDate: string | null
  os: 'android'
  /** Android's API level. */
  osVersion: number | string | null
  model: string | null
  dev: boolean
}

const MODEL_MAX = 60

export function collectAppInfo(): AppInfo {
  return {
    version: APP_VERSION,
    build: loadApplication()?.buildNumber ?? null,
    buildDate: app.buildDate,
    os: device.os,
    osVersion: device.apiLevel,
    model: cleanModel(device.brand, device.model),
    dev: false,
  }
}

/** As the server takes it. */
export function appDetails(info: AppInfo): AppDetails {
  const { version, build, buildDate, os, osVersion, model, dev } = info
  return { version, build, build_date: buildDate, os, os_version: osVersion, model, dev }
}

/** One name for a phone, whose maker often stands in the model's name too. */
export function cleanModel(
  brand: string | null | undefined,
  model: string | null | undefined,
): string | null {
  const maker = brand?.trim() ?? ''
  const name = model?.trim() ?? ''
  const full = name.toLowerCase().startsWith(maker.toLowerCase()) ? name : `${maker} ${name}`
  const plain = full
    .replace(/[^ -~]/g, '')
    .replace(/ +/g, ' ')
    .trim()
  return plain.slice(0, MODEL_MAX) || null
}

export function versionLabel({ version, build }: AppInfo): string {
  return build ? `${version} (${build})` : version
}

/** For people who copy it into a message: the labels stay English. */
export function appInfoReport(firstLine: string, info: AppInfo): string {
  const { os, osVersion, buildDate, model, dev } = info
  const lines = [
    firstLine,
    `app: Mevrando ${versionLabel(info)}${dev ? ' (development build)' : ''}`,
    osVersion === null || osVersion === '' ? `os: ${os}` : `os: ${os} ${osVersion}`,
    buildDate && `version date: ${buildDate}`,
    model && `device: ${model}`,
  ]
  return lines.filter(line => line !== null).join('\n')
}

/** 2025-03-07 as 07.03.2025; null for any other form. */
export function buildDateLabel(text: string | null): string | null {
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})$/.exec(text ?? '') ?? []
  return day ? `${day}.${month}.${year}` : null
}
