/** Formats when and on which device a session was used. */
import { formatCellValue } from '../../../../text/cells';

/** Formats how long ago a session was last used, for example "há 5 min". */
export function relativeActivityTime(timestamp: string, now = Date.now()): string {
  const time = Date.parse(timestamp);
  if (Number.isNaN(time)) return 'recentemente';
  const minutes = Math.floor((now - time) / 60_000);
  if (minutes < 1) return 'agora mesmo';
  if (minutes < 60) return `há ${minutes} min`;
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return `há ${hours} h`;
  const days = Math.floor(hours / 24);
  return `há ${days} ${days === 1 ? 'dia' : 'dias'}`;
}

/** Like `relativeActivityTime`, but worded to follow "Última atividade". */
export function sessionActivityAgo(timestamp: string, now = Date.now()): string {
  const ago = relativeActivityTime(timestamp, now);
  return ago === 'agora mesmo' ? 'agora' : ago;
}

export function formatSessionTimestamp(timestamp: string): string {
  return timestamp ? formatCellValue(timestamp, 'datetime') : 'Data não informada';
}

export function isMobileDeviceLabel(device: string): boolean {
  return /iphone|android|mobile|ipad/i.test(device);
}
