// What is brighter than a screen can show, at a quarter of the size.
uniform sampler2D ePicture;
uniform vec4 eTexel;       // 1 / size of the picture
uniform float eThreshold;
in vec2 vUv;
out vec4 oColor;

vec3 Above(vec2 offset) {
  vec3 color = min(texture(ePicture, vUv + offset * eTexel.xy).rgb, vec3(40.0));
  float peak = max(color.r, max(color.g, color.b));
  color *= max(peak - eThreshold, 0.0) / max(peak, 1e-4);
  return color / (1.0 + 0.25 * max(peak - eThreshold, 0.0));  // single sparks must not flicker
}
void main() {
  oColor = vec4((Above(vec2(-1, -1)) + Above(vec2(1, -1)) + Above(vec2(-1, 1)) + Above(vec2(1, 1))) * 0.25, 1.0);
}
