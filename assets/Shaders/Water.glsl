// The surface of a pool or a pond: ripples that glitter, and a rim of foam round whatever the level says.
#blend Transparent
#property color _BaseColor #1f9fc6c8
#property color _DeepColor #0d6a9ae6      // seen steeply; flat glances show the colour above and the sky
#property float _Ripples 1                // their size, 1 for a pool

#pixel
vec4 Paint(Pixel p) {
  vec2 at = p.position.xz / _Ripples;
  float t = Seconds() * 0.6;
  vec2 slope = vec2(Noise(at * 2.3 + t) - 0.5 + 0.6 * (Noise(at * 5.1 - t) - 0.5), Noise(at * 2.3 + 19.0 - t) - 0.5 + 0.6 * (Noise(at * 5.1 + 7.0 + t) - 0.5));
  vec3 normal = normalize(vec3(slope.x * 0.5, 1.0, slope.y * 0.5));
  // A net of light, as on the bottom of a pool.
  float net = smoothstep(0.11, 0.0, abs(Noise(at * 1.7 + slope * 0.6 + t * 0.4) - 0.5)) + 0.7 * smoothstep(0.09, 0.0, abs(Noise(at * 2.6 - slope * 0.5 - t * 0.3 + 11.0) - 0.5));
  float flatness = pow(1.0 - clamp(dot(normal, p.toEye), 0.0, 1.0), 3.0);
  vec4 tint = mix(_DeepColor, _BaseColor, clamp(0.35 + flatness, 0.0, 1.0));
  vec3 color = Lit(Surface(tint.rgb + 0.16 * net, normal, 0.95, 0.5, 0.0), p);
  color = mix(color, eAmbientSky.rgb * 1.2, 0.35 * flatness);
  return vec4(color, clamp(tint.a + 0.12 * net + 0.2 * flatness, 0.0, 1.0));
}
