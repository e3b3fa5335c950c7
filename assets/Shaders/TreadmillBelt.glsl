// Rubber with a bar every quarter of a metre, which runs along as far as the belt has gone.
#property color _BaseColor #3b4a66
#property color _BarColor #7f93b8
#property float _Offset 0   // m

#pixel
vec4 Paint(Pixel p) {
  float at = abs(fract((p.uv.y + _Offset) * 4.0) - 0.5), soft = fwidth(p.uv.y * 4.0) + 0.01;
  vec3 color = mix(_BarColor.rgb, _BaseColor.rgb, smoothstep(0.1 - soft, 0.1 + soft, at));
  return vec4(Lit(Surface(color, p.normal, 0.3, 0.35, 0.2), p), 1.0);
}
