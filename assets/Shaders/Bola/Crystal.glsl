// Clear ice with flat faces: each bends what lies behind a little its own way and catches its own share of the sky;
// light gathers in the ridges between them. The mesh tells in its uv how far a point is from either ridge of its face.
#property color _BaseColor #9fe0ff      // of the ice
#property color _GlowColor #f4fdff      // where light gathers
#property float _Bend 0.012             // share of the picture's height by which a face shifts what is behind it
#property float _Milk 0.1               // 0 clear, 1 solid

#pixel
vec4 Paint(Pixel p) {
  float edge = pow(1.0 - clamp(dot(p.normal, p.toEye), 0.0, 1.0), 2.0);
  vec3 seen = mat3(eView) * p.normal;
  float sky = smoothstep(-0.2, 0.9, dot(seen, normalize(vec3(-0.75, 0.6, 0.1))));
  vec3 ice = mix(_BaseColor.rgb, _GlowColor.rgb, sky) * mix(0.85, 1.0, p.color.r);
  float ridge = min(p.uv.x, p.uv.y), wide = 0.025 + fwidth(ridge);
  float light = 0.75 * (1.0 - smoothstep(0.3 * wide, wide, ridge)) + 0.18 * (1.0 - smoothstep(0.0, 0.3, ridge));
  if (!HasScenePicture()) return vec4(mix(ice, _GlowColor.rgb, light), 1.0);
  vec2 bent = seen.xy * _Bend * vec2(eScreen.y * eScreen.z, 1.0);
  vec3 behind = ScenePicture(clamp(p.screen - bent, 0.001, 0.999)) * mix(vec3(1.0), _BaseColor.rgb, 0.35) * 1.12;
  vec3 color = mix(behind, ice, clamp(_Milk + 0.38 * sky + 0.4 * edge, 0.0, 0.85));
  return vec4(mix(color, _GlowColor.rgb * 1.05, clamp(light, 0.0, 1.0)), 1.0);
}
