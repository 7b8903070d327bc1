/// <reference types="vite/client" />

declare const __APP_VERSION__: string;
/**
 * This declares only the type. The build must supply the value.
 */
declare const __APP_BUILD__: string;
declare const __BUILD_DATE__: string;
