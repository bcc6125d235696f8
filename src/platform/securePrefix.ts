/** Of the browser's secure items, which lie in localStorage beside the plain ones. */
export const SECURE_PREFIX = 'insecure-dev-only:'
