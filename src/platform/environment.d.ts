interface ImportMetaEnv {
  /** From package.json. */
  readonly APP_VERSION: string
  /** Chooses the edition that a browser shows; in the Android shell the installed package does. */
  readonly VITE_PACKAGE_ID?: string
  readonly VITE_BUILD_NUMBER?: string
}

declare module 'virtual:shipped-files' {
  /** Paths of all files in the asset folder, written by the build. */
  const paths: string[]
  export default paths
}
