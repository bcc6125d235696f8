import { buildSettings } from '../services/buildSettings'

const { mapDataUrl, mapTilesUrl, weatherUrl, ipGeolocationUrl } = buildSettings

/** As the providers ask to be named: in English, whatever the app speaks. */
export const DATA_SOURCES = [
  `Map data © OpenStreetMap contributors, available under the Open Database License (ODbL) – ${mapDataUrl}`,
  `Map tiles: OpenFreeMap (${mapTilesUrl}) · © OpenMapTiles and its contributors`,
  'Routes: OSRM (Project OSRM), based on OpenStreetMap data',
  'Place search and addresses: Photon (komoot/photon), based on OpenStreetMap data',
  `Weather data by ${weatherUrl.replace(/^https?:\/\//, '')} (CC BY 4.0), based on the ICON model of Deutscher Wetterdienst (DWD)`,
  `IP Geolocation by DB-IP (${ipGeolocationUrl}), licensed under CC BY 4.0`,
]
