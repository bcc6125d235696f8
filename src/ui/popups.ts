export function showError(_message: string): void {}
export function throttleMessage(_message: string, _intervalMs: number): void {}
