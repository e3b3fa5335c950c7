// A line that looks as round as a rope, with turning strands.
#doubleSided
#property color _BaseColor #ffffff
#property texture _BaseMap white
#property float _Strands 9          // turns a metre
#property float _Depth 0.35         // of the grooves between them
#property float _Smoothness 0.3
#property color _EmissionColor 0 0 0

#pixel
vec4 Paint(Pixel p) {
  // The normal of a line points across it, -1 to 1 from edge to edge.
  vec3 across = p.normal * (gl_FrontFacing ? 1.0 : -1.0);
  float side = p.uv.y * 2.0 - 1.0;
  vec3 normal = normalize(across * side + p.toEye * sqrt(max(1.0 - side * side, 0.0)));
  float turn = p.uv.x * _Strands + asin(clamp(side, -1.0, 1.0)) / Pi;
  float strand = abs(fract(turn * 2.0) * 2.0 - 1.0);
  vec4 color = _BaseColor * p.color * texture(_BaseMap, p.uv * _BaseMap_ST.xy + _BaseMap_ST.zw);
  color.rgb *= 1.0 - _Depth * smoothstep(0.55, 1.0, strand);
  return vec4(Lit(Surface(color.rgb, normal, _Smoothness, 0.5, 0.3), p) + _EmissionColor.rgb, color.a);
}
