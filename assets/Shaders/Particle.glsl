// Puffs, sparks and stars in their own colours, which may pass 1.
#blend Transparent
#doubleSided
#property color _BaseColor #ffffff
#property texture _BaseMap dot
#property float _Lit 0              // 1: in the light that falls on them

#pixel
vec4 Paint(Pixel p) {
  vec4 color = _BaseColor * p.color * texture(_BaseMap, p.uv * _BaseMap_ST.xy + _BaseMap_ST.zw);
  color.rgb *= mix(vec3(1.0), Ambient(vec3(0.0, 1.0, 0.0)) + eSunColor.rgb * 0.7, _Lit);
  return color;
}
