// A thin line of light with dots on it, one for each unit along it.
#blend Additive
#doubleSided
#property color _BaseColor #ffffff

#pixel
vec4 Paint(Pixel p) {
  float along = abs(fract(p.uv.x) - 0.5) * 2.0, across = abs(p.uv.y - 0.5) * 2.0;
  float line = 0.3 * exp(-across * across * 14.0);
  float spot = exp(-along * along * 5.0 - across * across * 4.0) * (1.0 - across);
  vec4 color = _BaseColor * p.color;
  return vec4(color.rgb, color.a * (line + spot));
}
