// The wake of something fast: soft at its edges, gone before its end.
#blend Transparent
#doubleSided
#property color _BaseColor #ffffff
#property texture _BaseMap white

#pixel
vec4 Paint(Pixel p) {
  float side = p.uv.y * 2.0 - 1.0;
  float soft = max(1.0 - side * side, 0.0);  // at a narrow band's edge, side may pass 1 by far
  vec4 color = _BaseColor * p.color;
  return vec4(color.rgb, color.a * soft * soft);
}
