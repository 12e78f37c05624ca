/**
 * Types the variables of `import.meta.env`; each may be missing and is a string, so readers must
 * handle absence and convert numbers themselves.
 */
interface ImportMetaEnv {
  readonly APP_BUILD_TIME?: string;
  readonly APP_COMMIT_HASH?: string;
  readonly APP_VERSION?: string;
  readonly LEGAL_SHA256_COLLECT?: string;
  readonly LEGAL_SHA256_PRIVACY?: string;
  readonly LEGAL_SHA256_SHARE?: string;
  readonly LEGAL_SHA256_TERMS?: string;
  readonly NATIVE_BUILD_NUMBER?: string;
  readonly NATIVE_GATEWAY_ORIGIN?: string;
  readonly NATIVE_PROFILE?: string;
  readonly NATIVE_VERSION_CODE?: string;
  readonly NATIVE_VERSION_MANIFEST_URL?: string;
}
