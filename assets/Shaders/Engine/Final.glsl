// From light to the screen: glow, a curve that keeps colours bright, gamma.
uniform sampler2D ePicture, eBloom, eOcclusion;
uniform float eBloomStrength, eOcclusionStrength;
in vec2 vUv;
out vec4 oColor;

// Up to 0.85 colours stay as picked; beyond, they bend toward 1 and what shines very brightly turns white.
vec3 Curve(vec3 c) {
  float peak = max(c.r, max(c.g, c.b));
  float over = max(peak - 1.0, 0.0);
  c = mix(c, vec3(peak), over / (over + 20.0));
  const float knee = 0.85;
  return min(c, vec3(knee)) + (1.0 - knee) * (1.0 - exp(-max(c - knee, 0.0) / (1.0 - knee)));
}
void main() {
  vec3 color = texture(ePicture, vUv).rgb;
  if (eOcclusionStrength > 0.0) {  // its grain is four texels wide
    vec2 texel = 1.0 / vec2(textureSize(eOcclusion, 0));
    float light = texture(eOcclusion, vUv + texel).r + texture(eOcclusion, vUv - texel).r +
                  texture(eOcclusion, vUv + texel * vec2(1, -1)).r + texture(eOcclusion, vUv + texel * vec2(-1, 1)).r;
    color *= mix(1.0, light * 0.25, eOcclusionStrength);
  }
  color = Curve(color + texture(eBloom, vUv).rgb * eBloomStrength);
  vec3 low = color * 12.92, high = 1.055 * pow(max(color, vec3(1e-5)), vec3(1.0 / 2.4)) - 0.055;
  oColor = vec4(mix(low, high, step(0.0031308, color)), 1.0);
}
