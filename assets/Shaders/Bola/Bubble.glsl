// A clear ball: only its rim and its glints are seen.
#blend Transparent
#property color _BaseColor #8fdcff
#property color _EmissionColor 0 0 0
#property float _Clear 0.16             // how much of its colour lies before what is in it
#property float _Smoothness 0.95

#pixel
vec4 Paint(Pixel p) {
  float edge = pow(1.0 - clamp(dot(p.normal, p.toEye), 0.0, 1.0), 2.2);
  vec3 light = Lit(Surface(_BaseColor.rgb, p.normal, _Smoothness, 0.7, 0.9), p);
  float glint = smoothstep(0.75, 1.1, max(light.r, max(light.g, light.b)));
  vec3 window = vec3(smoothstep(0.93, 0.97, dot(p.normal, normalize(p.toEye + vec3(-0.55, 0.75, 0.0)))));
  return vec4(light + window + _EmissionColor.rgb, clamp(_Clear + 0.85 * edge + glint * 0.6 + window.r, 0.0, 1.0));
}
