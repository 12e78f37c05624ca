/*
 * Declares the routes that exist before any grant: public forms, the main frame with its fallback
 * pages, sign-in and the catch-all for unknown addresses. `faces` pairs a desktop view with a
 * phone view, while a plain import serves both. The names of `coreRoutes`, nested ones included,
 * are gathered into `coreRouteNames` when the module loads, so a route added there joins the set
 * by itself.
 */
import { RouterView } from 'vue-router';

import type { CrmRoute } from '@/framework/types';

import { faces } from './faces';

/**
 * Lacks `ignoreAccess`, unlike `publicPage`: it only keeps a page out of menu, tabs and
 * breadcrumb.
 */
const hidden = { hideInBreadcrumb: true, hideInMenu: true, hideInTab: true };
const publicPage = { hideInMenu: true, hideInTab: true, ignoreAccess: true };

/** No address matches this; a route with it is reached by name and keeps the wanted address. */
const anyPathByName = '/:path([])*';

/** The frame around the sign-in pages; on a phone they bring their own. */
const signInFrame = faces(
  () => import('@/views/_core/authentication/AuthFrame.vue'),
  () => Promise.resolve(RouterView),
);

/** What the router holds without a sign-in. */
export const coreRoutes: CrmRoute[] = [
  {
    name: 'CrmAccessSetup',
    path: '/access/setup',
    component: faces(
      () => import('@/views/_core/access-setup/AccessSetupDesktop.vue'),
      () => import('@/views/_core/access-setup/AccessSetupMobile.vue'),
    ),
    meta: { title: 'CRM应用授权说明', hideInMenu: true, hideInTab: true },
  },
  {
    name: 'InboundPublicSubmit',
    path: '/inbound/submit',
    component: () => import('@/views/public/InboundSubmit.vue'),
    meta: { title: '资料提交', ...publicPage },
  },
  {
    name: 'MarketingPublicSubmit',
    path: '/marketing/submit',
    component: () => import('@/views/public/MarketingSubmit.vue'),
    meta: { title: '活动留资', ...publicPage },
  },
  {
    name: 'Root',
    path: '/',
    redirect: '/overview',
    component: faces(
      () => import('@/layouts/basic/index.vue'),
      () => import('@/layouts/mobile/MobileLayout.vue'),
    ),
    meta: { title: 'Root', hideInBreadcrumb: true },
    children: [
      {
        name: 'FallbackForbidden',
        path: anyPathByName,
        // As a child of Root it shows inside the frame, so the layout around it stays.
        component: () => import('@/views/_core/fallback/Forbidden.vue'),
        meta: { title: '无法访问', ...hidden },
      },
      {
        name: 'FallbackUnfetched',
        path: anyPathByName,
        // The same view as `FallbackOffline`, but inside the frame: chunk recovery picks this one
        // on the desktop when Root is already on screen, so that other tabs keep what was typed.
        component: () => import('@/views/_core/fallback/Offline.vue'),
        meta: { title: '无法连接', ...hidden },
      },
    ],
  },
  {
    name: 'FallbackOffline',
    path: anyPathByName,
    // Stands outside Root and so replaces the whole screen, frame included.
    component: () => import('@/views/_core/fallback/Offline.vue'),
    meta: { title: '无法连接', ...hidden },
  },
  {
    name: 'Authentication',
    path: '/auth',
    redirect: '/auth/login',
    component: signInFrame,
    meta: { title: 'Authentication', hideInTab: true },
    children: [
      {
        name: 'Login',
        path: 'login',
        component: faces(
          () => import('@/views/_core/authentication/LoginDesktop.vue'),
          () => import('@/views/_core/authentication/LoginMobile.vue'),
        ),
        meta: { title: 'page.auth.login' },
      },
      { name: 'AuthUnknown', path: ':pathMatch(.+)', redirect: '/auth/login' },
    ],
  },
  {
    name: 'About',
    path: '/about',
    component: faces(
      () => import('@/views/_core/about/AboutDesktop.vue'),
      () => import('@/views/_core/about/AboutMobile.vue'),
    ),
    meta: { title: '关于CorvaneCRM', hideInTab: true, ignoreAccess: true },
  },
  {
    name: 'OAuth',
    path: '/oauth',
    component: signInFrame,
    meta: { title: '统一认证回调', hideInTab: true },
    children: [
      {
        name: 'OAuthCallback',
        path: 'callback',
        component: faces(
          () => import('@/views/_core/authentication/OAuthCallbackDesktop.vue'),
          () => import('@/views/_core/authentication/OAuthCallbackMobile.vue'),
        ),
        meta: { title: '统一认证回调' },
      },
    ],
  },
];

/**
 * Kept apart from `coreRoutes`, so its name is not in `coreRouteNames`. The repeated `(.*)*`
 * matches addresses of any depth, such as `/a/b`.
 */
export const notFoundRoute: CrmRoute = {
  name: 'FallbackNotFound',
  path: '/:path(.*)*',
  component: () => import('@/views/_core/fallback/NotFound.vue'),
  meta: { title: '404', ...hidden },
};

/**
 * Lists a route before its children, at any depth: Root gives 'Root', 'FallbackForbidden',
 * 'FallbackUnfetched'. A route without a name would enter as the text 'undefined', so each one
 * here needs a name.
 */
const namesOf = (routes: readonly CrmRoute[]): string[] =>
  routes.flatMap((route) => [String(route.name), ...namesOf(route.children ?? [])]);

/** Routes that need neither a sign-in nor a grant. */
export const coreRouteNames: ReadonlySet<string> = new Set(namesOf(coreRoutes));
