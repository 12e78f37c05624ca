interface ImportMetaEnv {
  readonly APP_BUILD_TIME?: string;
  readonly APP_COMMIT_HASH?: string;
  readonly APP_VERSION?: string;
  readonly NATIVE_GATEWAY_ORIGIN?: string;
}
