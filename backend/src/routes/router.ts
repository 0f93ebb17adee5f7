// Every route of the API, in the order in which they are tried. A router answers only paths of its own families.
import { Router } from "express";

export const router = Router();
