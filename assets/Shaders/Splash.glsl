// Water that is thrown up: a sheet that stands on the surface and tears, or with RING a wave that runs outward on it.
#blend Transparent
#doubleSided
#keyword RING

#pixel
vec4 Paint(Pixel p) {
  vec2 at = p.uv * 2.0 - 1.0;
  float left = p.color.a, solid, rim;
  if (RING) {
    float r = length(at) + 0.05 * (Noise(p.position.xz * 5.0) - 0.5);
    solid = smoothstep(0.14, 0.0, abs(r - 0.84)) + 0.6 * smoothstep(0.1, 0.0, abs(r - 0.52));
    rim = solid;
    solid *= 0.75 * left;
  } else {
    // Broad below, round above; its lower half is under water.
    float torn = Noise(p.position.xz * 9.0 + vec2(0.0, at.y * 5.0));
    float wide = 0.75 * sqrt(max(1.0 - at.y * at.y, 0.0)) * (0.75 + 0.5 * torn);
    float inside = 1.0 - abs(at.x) / max(wide, 0.02);
    float whole = inside + 0.9 * torn * (1.0 - at.y) - 1.5 * (1.0 - left);
    solid = step(0.0, at.y) * step(0.0, inside) * smoothstep(0.0, 0.12, whole) * 0.85;
    rim = smoothstep(0.45, 0.1, min(inside, whole));
  }
  vec3 light = Ambient(vec3(0.0, 1.0, 0.0)) + eSunColor.rgb * 0.55;
  return vec4(mix(p.color.rgb, vec3(1.0), 0.6 * rim) * light, clamp(solid, 0.0, 1.0));
}
