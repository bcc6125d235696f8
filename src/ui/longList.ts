/** For lists of hundreds of rows: enough for a full screen at once, the rest in small steps. */
export const LONG_LIST_PROPS = {
  initialNumToRender: 15,
  maxToRenderPerBatch: 10,
  windowSize: 11,
  updateCellsBatchingPeriod: 50,
}
