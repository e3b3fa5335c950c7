// Glass and ice: shows what lies behind, bent where it curves. Camera::refractionUsers counts those in sight.
#property color _BaseColor #d5f3ff      // tint of what is seen through it
#property float _Bend 0.06              // share of the picture's height by which the edges shift it
#property float _Milk 0.12              // 0 clear, 1 solid
#property float _Smoothness 0.9

#pixel
vec4 Paint(Pixel p) {
  vec4 tint = _BaseColor * p.color;
  Surface surface = Surface(tint.rgb, p.normal, _Smoothness, 0.6, 0.9);
  vec3 light = Lit(surface, p);
  if (!HasScenePicture()) return vec4(light, 1.0);
  vec2 bent = (mat3(eView) * p.normal).xy * _Bend * vec2(eScreen.y * eScreen.z, 1.0);
  vec3 behind = ScenePicture(clamp(p.screen - bent, 0.001, 0.999)) * tint.rgb;
  float edge = pow(1.0 - clamp(dot(p.normal, p.toEye), 0.0, 1.0), 3.0);
  return vec4(mix(behind, light, clamp(_Milk + 0.5 * edge, 0.0, 1.0)), 1.0);
}
