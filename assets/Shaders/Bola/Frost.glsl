// Frost that spreads from a rope: white and dense in the middle, needles at its edges. The band's alpha is its opacity.
#blend Transparent
#doubleSided
#property color _BaseColor #f4fcff
#property color _Second #9fdcff         // of the needles
#property float _Needles 60             // a metre

#pixel
vec4 Paint(Pixel p) {
  float side = abs(p.uv.y * 2.0 - 1.0), along = p.uv.x * _Needles;
  float edge = p.uv.y < 0.5 ? 17.0 : 0.0;
  float needle = Hash(vec2(floor(along), edge)), slim = 1.0 - abs(fract(along) * 2.0 - 1.0);
  float reach = 0.45 + 0.55 * needle * slim;
  float shape = smoothstep(reach + 0.08, reach - 0.08, side);
  float crumbs = 0.75 + 0.25 * Noise(vec2(p.uv.x * 190.0, p.uv.y * 9.0));
  float glint = step(0.985, Hash(floor(vec2(p.uv.x * 260.0, p.uv.y * 12.0)))) * (0.5 + 0.5 * sin(Seconds() * 7.0 + p.uv.x * 400.0));
  vec3 light = Ambient(vec3(0.0, 1.0, 0.0)) + eSunColor.rgb * 0.6;
  vec3 color = mix(_BaseColor.rgb, _Second.rgb, smoothstep(0.2, 0.9, side)) * min(light, vec3(1.0)) * crumbs + glint;
  return vec4(color, shape * p.color.a);
}
