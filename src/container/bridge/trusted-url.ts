/*
 * Accepts `https` addresses, and on request plain `http` ones on this machine or in private
 * networks, after length and credentials have been checked.
 */
import { parseUrl } from '@/shared/parse-url';

/** Whether an external page or an update package may be opened at the address. */
export function isTrustedExternalUrl(address: string, allowLoopbackHttp = false): boolean {
  // 2048 characters still pass.
  if (!address || address.length > 2048) return false;
  const url = parseUrl(address);
  if (!url?.hostname || url.username || url.password) return false;
  if (url.protocol === 'https:') return true;
  return url.protocol === 'http:' && allowLoopbackHttp && isLocalHost(url.hostname);
}

function isLocalHost(host: string): boolean {
  if (host === 'localhost' || host === '127.0.0.1') return true;
  const numbers = host.split('.');
  // Without this check a name such as '10.example.com' would pass by its first number.
  const isAddress = numbers.length === 4 && numbers.every(isByte);
  if (!isAddress) return false;
  const [first, second] = numbers.map(Number);
  if (first === 10) return true;
  if (first === 172) return second !== undefined && second >= 16 && second <= 31;
  return first === 192 && second === 168;
}

function isByte(text: string): boolean {
  // Refuses leading zeros, which some parsers read as octal: '010' would be 8.
  return /^(?:0|[1-9]\d{0,2})$/.test(text) && Number(text) <= 255;
}
