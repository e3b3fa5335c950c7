// A rope from pole to pole, red and blue with a bright streak; its texture is stretched over it.
#doubleSided
#property color _BaseColor #f23b36      // the north half
#property color _Second #2f6bf5         // the south half
#property float _Smoothness 0.6

#pixel
vec4 Paint(Pixel p) {
  vec3 across = p.normal * (gl_FrontFacing ? 1.0 : -1.0);
  float side = p.uv.y * 2.0 - 1.0;
  vec3 normal = normalize(across * side + p.toEye * sqrt(max(1.0 - side * side, 0.02)));
  float blur = max(fwidth(p.uv.x), 0.002);
  vec3 color = mix(_BaseColor.rgb, _Second.rgb, smoothstep(0.5 - blur, 0.5 + blur, p.uv.x));
  color = mix(color, vec3(0.92, 0.95, 1.0), smoothstep(0.03, 0.02, abs(p.uv.x - 0.5)));
  return vec4(Lit(Surface(color, normal, _Smoothness, 0.5, 0.5), p), 1.0);
}
