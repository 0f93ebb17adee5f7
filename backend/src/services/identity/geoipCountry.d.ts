// What we use of the country look-up, which brings no types of its own.
declare module "geoip-country" {
  const geoip: { lookup(address: string): { country: string } | null };
  export = geoip;
}
