/** An account of the phone, and what its owner lets the app do with it. */
export interface SignedInAccount {
  email: string
  /** Opens what he has granted, for about an hour. */
  accessToken: string
  /** By the names that the provider has for them. He may have granted only some of those asked for. */
  grantedScopes: string[]
}

/** What Google calls a scope is its whole address, such as "https://www.googleapis.com/auth/drive". */
export interface GoogleAccount {
  /**
   * Lets the user choose one of the phone's accounts, and then grant the scopes. Call it only after a tap:
   * it covers the app. Undefined when he leaves either; rejects when it fails, also for want of a network.
   */
  signIn(scopes: string[]): Promise<SignedInAccount | undefined>
  /**
   * A token that still opens what the user granted to this phone at a sign-in, however long ago. It never
   * asks him: where only he could help, and without a network, it rejects.
   */
  accessToken(email: string, scopes: string[]): Promise<string>
}
