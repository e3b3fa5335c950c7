// The sky: two colours, lightest where it meets the ground, with clouds, stars, and a sun or moon.
#property color _Color1 #2a9dfb      // zenith
#property color _Color2 #c9efff      // horizon
#property float _Softness 0.4        // how far up the horizon's colour reaches
#property color _CloudColor #ffffff
#property color _CloudShade #d3ebfb  // of their flat bottoms
#property float _Clouds 0            // 0 none, 1 many
#property float _CloudTurn 0         // degrees: shows others
#property float _Stars 0             // 0..1
#property color _DiscColor #fff6d8   // of sun or moon
#property vector _Disc 0 20 0 0      // its place, degrees to the right of z and up; its radius, degrees; how far it glows

#pixel
const float Around = 14.0;  // places for clouds in one row, all round

// A heap of balls on a flat base, about 1 wide; below 0 inside.
float Heap(vec2 p, float seed) {
  float distance = 1.0;
  for (int i = 0; i < 5; ++i) {
    float side = (float(i) - 2.0) * 0.5, dice = Hash(vec2(seed, float(i) * 3.1));
    float radius = mix(0.08, 0.2, 1.0 - abs(side)) * (0.8 + 0.5 * dice);
    vec2 place = vec2(side * 0.38 + 0.05 * (dice - 0.5), 0.07 + radius * mix(0.05, 0.75, 1.0 - abs(side)));
    float ball = length(p - place) - radius;
    float near = clamp(0.5 + 0.5 * (distance - ball) / 0.025, 0.0, 1.0);
    distance = mix(distance, ball, near) - 0.025 * near * (1.0 - near);
  }
  float base = 0.02 - p.y, rim = max(0.03 - abs(distance - base), 0.0);
  return max(distance, base) + rim * rim * 8.0;
}

void AddClouds(inout vec3 color, vec2 way, float row, float height, float size) {
  vec2 p = vec2((way.x + _CloudTurn * Pi / 180.0) * Around / (2.0 * Pi) + Seconds() * 0.004 * size + row * 0.37, way.y - height);
  float cell = mod(floor(p.x), Around), dice = Hash(vec2(cell, row));
  if (dice > _Clouds) return;
  float wide = size * (0.7 + 0.5 * Hash(vec2(cell, row + 7.0)));
  vec2 at = vec2(fract(p.x) - 0.5, p.y * Around / (2.0 * Pi) - 0.12 * (Hash(vec2(row, cell)) - 0.5)) / wide;
  float edge = Heap(at, cell + row * 31.0), soft = max(fwidth(way.y) * Around / wide * 0.25, 0.004);
  vec3 cloud = mix(_CloudShade.rgb, _CloudColor.rgb, smoothstep(0.0, 0.3, at.y));
  color = mix(color, cloud, smoothstep(soft, -soft, edge) * 0.92);
}

vec4 Paint(Pixel p) {
  vec3 ray = -p.toEye;
  float height = max(ray.y, 0.0);
  vec3 color = mix(_Color2.rgb, _Color1.rgb, 1.0 - pow(1.0 - height, 1.0 / max(_Softness, 0.01)));
  vec2 way = vec2(atan(ray.x, ray.z), asin(clamp(ray.y, -1.0, 1.0)));

  if (_Stars > 0.0) {
    vec2 grid = way * 28.0, cell = floor(grid);
    vec2 place = vec2(Hash(cell), Hash(cell + 57.0)) * 0.7 + 0.15;
    float size = 0.05 * Hash(cell + 13.0), twinkle = 0.75 + 0.25 * sin(Seconds() * 2.0 + 40.0 * place.x);
    color += _Stars * twinkle * step(Hash(cell + 31.0), 0.35) * smoothstep(size + 0.03, size, length(fract(grid) - place)) *
             smoothstep(0.03, 0.3, height);
  }
  vec2 at = _Disc.xy * Pi / 180.0;
  vec3 middle = mat3(eView) * vec3(sin(at.x) * cos(at.y), sin(at.y), cos(at.x) * cos(at.y)), here = mat3(eView) * ray;
  if (_Disc.z > 0.0 && middle.z > 0.1) {
    float from = length(here.xy / here.z - middle.xy / middle.z) * 180.0 / Pi;  // round on the screen
    color += _DiscColor.rgb * 0.45 * exp(-max(from - _Disc.z, 0.0) / max(_Disc.w, 0.01)) * step(0.01, _Disc.w);
    color = mix(color, _DiscColor.rgb, smoothstep(_Disc.z + 0.12, _Disc.z - 0.12, from));
  }
  if (_Clouds > 0.0) {
    AddClouds(color, way, 0.0, 0.10, 0.5);
    AddClouds(color, way, 1.0, 0.24, 0.8);
  }
  return vec4(color, 1.0);
}
