/*
 * Checks which callback addresses parseAuthHandoff passes on, cut down to the needed parameters,
 * and which it answers with 'failed'.
 */
import { expect, it } from 'vitest';

import { parseAuthHandoff } from './auth-callback';

const page = 'https://localhost';
const callback = (query: string) => ({
  outcome: 'callback',
  url: `${page}/oauth/callback${query}`,
});

// A code given twice drops the state too, and leaves the bare path.
it.each([
  ['?state=s&code=c&utm=1#x', '/oauth/callback?code=c&state=s'],
  ['?code=c&code=d&state=s', '/oauth/callback'],
  ['?error=access_denied', '/oauth/callback?error=access_denied'],
])('passes on what the sign-in needs of %s', (query, location) => {
  expect(parseAuthHandoff(callback(query), page)).toEqual({
    location,
    outcome: 'callback',
    url: page + location,
  });
});

// The last address has the page's origin, since an origin leaves out the user name; the name alone
// has it refused.
it.each([
  null,
  'callback',
  { outcome: 'callback' },
  callback('/more?code=c'),
  callback(`?code=${'c'.repeat(8192)}`),
  { outcome: 'callback', url: 'https://elsewhere.example/oauth/callback?code=c' },
  { outcome: 'callback', url: 'https://user@localhost/oauth/callback?code=c' },
])('refuses %j', (event) => {
  expect(parseAuthHandoff(event, page)).toEqual({ outcome: 'failed' });
});
