/**
 * Names the five tones that a container screen can ask for.
 */
export type ShellTone = 'danger' | 'info' | 'neutral' | 'success' | 'warning';
