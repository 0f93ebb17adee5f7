// Reads JSON bodies before anyone is known, so within tight limits.
import express, { type RequestHandler } from "express";

const kibibyte = 1024;

const types = ["application/json", "application/scim+json"];
// Bodies come as they are: a small one that unpacks into a huge one would pass the limit.
const parseSmall = express.json({ type: types, limit: 64 * kibibyte, inflate: false });
const parseOrdinary = express.json({ type: types, limit: 1024 * kibibyte, inflate: false });

export const parseJsonBody: RequestHandler = (request, response, next) => {
  const isSignIn = request.path.startsWith("/auth/") || request.path.startsWith("/setup/");
  return (isSignIn ? parseSmall : parseOrdinary)(request, response, next);
};
