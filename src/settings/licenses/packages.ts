export interface PackageLicense {
  name: string
  version: string
  /** An SPDX expression. */
  license: string
  author: string | null
  /** Its place among the texts; null: the package brings none of its own. */
  text: number | null
}
export interface LicenseList {
  packages: PackageLicense[]
  texts: string[]
}

let list: Promise<LicenseList> | null = null

/** A megabyte of texts that nobody needs before they open this screen. */
export function loadLicenses(): Promise<LicenseList> {
  list ??= import('./packages.generated.json').then(({ default: made }) => made as LicenseList)
  list.catch(() => {
    list = null // a browser fetches it, and may try again
  })
  return list
}

export const packageKey = ({ name, version }: PackageLicense) => `${name}@${version}`

export function filterPackages(packages: readonly PackageLicense[], query: string): PackageLicense[] {
  const wanted = query.trim().toLowerCase()
  return packages.filter(({ name, license }) =>
    [name, license].some(text => text.toLowerCase().includes(wanted)),
  )
}
