// Soft shade in corners, from the depth alone, at half the size.
uniform sampler2D eDepth;
uniform vec4 eLens;  // the projection's [0][0], [1][1], [2][2], [3][2]
in vec2 vUv;
out vec4 oColor;

const float Radius = 0.35;  // m

vec3 PlaceAt(vec2 uv) {
  vec2 size = vec2(textureSize(eDepth, 0));
  uv = (clamp(floor(uv * size), vec2(0.0), size - 1.0) + 0.5) / size;  // where that depth was measured
  float z = eLens.w / (texture(eDepth, uv).r * 2.0 - 1.0 - eLens.z);
  return vec3((uv * 2.0 - 1.0) / eLens.xy * z, z);
}
void main() {
  vec2 pixel = 1.0 / vec2(textureSize(eDepth, 0));
  vec2 here = vUv + pixel * 0.25;  // off the line between two pixels
  vec3 at = PlaceAt(here);
  if (at.z > 60.0) {
    oColor = vec4(1.0);
    return;
  }
  // The nearer neighbour of each pair lies on the same surface.
  vec3 right = PlaceAt(here + vec2(pixel.x, 0)) - at, left = at - PlaceAt(here - vec2(pixel.x, 0));
  vec3 up = PlaceAt(here + vec2(0, pixel.y)) - at, down = at - PlaceAt(here - vec2(0, pixel.y));
  vec3 normal = normalize(cross(abs(up.z) < abs(down.z) ? up : down, abs(right.z) < abs(left.z) ? right : left));
  vec2 size = Radius * eLens.xy * 0.5 / at.z;
  float turn = fract(52.9829 * fract(dot(gl_FragCoord.xy, vec2(0.0671, 0.00584)))) * 6.2832;
  float shade = 0.0;
  for (int i = 0; i < 8; ++i) {
    float angle = turn + float(i) * 2.4, out_ = sqrt((float(i) + 0.5) / 8.0);
    vec3 way = PlaceAt(here + vec2(cos(angle), sin(angle)) * size * out_) - at;
    float distance = length(way);
    shade += max(dot(normal, way) / max(distance, 1e-4) - 0.12, 0.0) * max(1.0 - distance / (Radius * 1.5), 0.0);
  }
  oColor = vec4(vec3(1.0 - min(shade * 0.28, 0.7)), 1.0);
}
