// Where Prisma's tools find the data model, its migrations and the database.
import { defineConfig } from "prisma/config";

export default defineConfig({
  schema: "schema",
  migrations: { path: "schema/migrations" },
  datasource: { url: process.env.DATABASE_URL ?? "" },
});
