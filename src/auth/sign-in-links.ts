/**
 * Signs in with the link by which the identity service returns to the phone shell. Answers whether it was such a link
 * and its session is stored; with `navigate` the app then starts anew.
 */
export async function exchangeSignInDeepLink(_url: string, _options: { navigate?: boolean } = {}): Promise<boolean> {
  return false;
}
