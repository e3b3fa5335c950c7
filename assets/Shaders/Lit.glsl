// Solid things: soft sunlight, a light edge, a glint where they are smooth.
#property color _BaseColor #ffffff
#property texture _BaseMap white
#property color _EmissionColor 0 0 0      // added; above 1.1 it blooms
#property texture _EmissionMap white
#property float _Smoothness 0.35          // 0 chalk, 1 wet
#property float _Wrap 0.35                // 0 hard light, 1 as soft as wax
#property float _Rim 0.35                 // light round its edge
#property float _MeshColors 1             // 0 paints over those of the mesh, as a style does that casts people in gold

#pixel
vec4 Paint(Pixel p) {
  vec4 color = _BaseColor * mix(vec4(1.0), p.color, _MeshColors) * texture(_BaseMap, p.uv * _BaseMap_ST.xy + _BaseMap_ST.zw);
  vec3 light = Lit(Surface(color.rgb, p.normal, _Smoothness, _Wrap, _Rim), p);
  vec3 glow = _EmissionColor.rgb * texture(_EmissionMap, p.uv * _EmissionMap_ST.xy + _EmissionMap_ST.zw).rgb;
  return vec4(light + glow, color.a);
}
