export function configureNotificationHandling(): void {}
