// Somebody who wears the colours of whatever lies behind him. The paint flakes off as _CamoStrength falls; without any he
// looks as "Lit" would have him. Camera::refractionUsers counts those in sight.
#castsNoShadow
#property color _BaseColor #ffffff
#property texture _BaseMap white
#property color _EmissionColor 0 0 0
#property float _Smoothness 0.35
#property float _Wrap 0.35
#property float _Rim 0.35
#property float _MeshColors 1
#property float _CamoStrength 1

#pixel
vec4 Paint(Pixel p) {
  vec4 color = _BaseColor * mix(vec4(1.0), p.color, _MeshColors) * texture(_BaseMap, p.uv * _BaseMap_ST.xy + _BaseMap_ST.zw);
  vec3 own = Lit(Surface(color.rgb, p.normal, _Smoothness, _Wrap, _Rim), p) + _EmissionColor.rgb;
  if (!HasScenePicture()) return vec4(own, 1.0);
  float edge = pow(1.0 - clamp(dot(p.normal, p.toEye), 0.0, 1.0), 4.0);
  vec2 bent = (mat3(eView) * p.normal).xy * 0.006 * vec2(eScreen.y * eScreen.z, 1.0);
  vec3 behind = ScenePicture(clamp(p.screen - bent, 0.001, 0.999)) * (1.0 - 0.1 * edge);
  float flake = Noise(p.local.xy * 14.0 + p.local.z * 9.0);
  float paint = smoothstep(-0.08, 0.08, _CamoStrength * 1.16 - 0.08 - flake);
  return vec4(mix(own, behind, paint), 1.0);
}
