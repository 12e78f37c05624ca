interface ImportMetaEnv {
  readonly APP_BUILD_TIME?: string;
  readonly APP_COMMIT_HASH?: string;
  readonly APP_VERSION?: string;
  /** SHA-256 of each legal document of the container. */
  readonly LEGAL_DIGESTS?: Readonly<Record<string, string>>;
  readonly NATIVE_BUILD_NUMBER?: string;
  readonly NATIVE_GATEWAY_ORIGIN?: string;
  readonly NATIVE_PROFILE?: string;
  readonly NATIVE_VERSION_CODE?: string;
  readonly NATIVE_VERSION_MANIFEST_URL?: string;
}
