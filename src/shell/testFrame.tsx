/** The header's colours while the server says that this is a test. */
export const TEST_HEADER = { background: '#FFD400', tint: '#1A1A1F' }
