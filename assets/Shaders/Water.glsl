// Water: a pool, a stream, a whirlpool, and what pours out of tanks. Ripples glitter over a net of light. Whoever moves the
// water tells how it runs: WaterCurrent, WaterVortexSurface, FlowingMesh.
#blend Transparent
#property color _BaseColor #1f9fc6c8
#property color _DeepColor #0d6a9ae6      // seen steeply; flat glances show the colour above and the sky
#property float _Ripples 1                // their size, 1 for a pool
#property vector _FlowDir 0 0 0 0         // x and z of a stream's way; 0: it stands still
#property float _FlowPhase 0              // m that it has run

#keyword WHIRL                            // round _Center, on a mesh fine enough to sink
#property vector _Center 0 0 0 0
#property float _FunnelCore 0.5
#property float _FunnelRadius 2
#property float _FunnelDepth 0
#property float _NeedleCore 0.12          // a narrow hole in its middle
#property float _NeedleDepth 0
#property float _Phase 0                  // rad that it has turned
#property float _InflowPhase 0
#property float _Twist 0                  // of its arms

#keyword STREAM                           // a mesh of its own: m along it in the uv; red is foam, green its width in m, alpha how solid it is
#property float _ScrollPhase 0            // m
#property float _Fade 1

float Bell(float r, float core) { return core * core / (core * core + r * r); }
float Dip(float r) {
  float rim = Bell(_FunnelRadius, _FunnelCore);
  float funnel = clamp((Bell(r, _FunnelCore) - rim) / (1.0 - rim), 0.0, 1.0);
  return step(r, _FunnelRadius) * (funnel * _FunnelDepth + Bell(r, _NeedleCore) * _NeedleDepth);
}

#vertex
void Bend(inout Vertex v) {
  if (WHIRL) v.position.y -= Dip(distance(v.position.xz, _Center.xz));
}

#pixel
// White lines of foam that wind into the middle.
float Arms(vec2 out_, float r) {
  float angle = atan(out_.y, out_.x) + _Phase, turns = log(max(r, 0.05));
  float arm = sin(3.0 * (angle + _Twist * turns)) + 0.6 * sin(7.0 * (angle + 0.7 * _Twist * turns) + 2.0);
  float torn = Noise(vec2(8.0 * (turns + _InflowPhase), 2.0 * sin(angle)));
  return smoothstep(0.75, 1.5, arm + 0.7 * torn) * smoothstep(_FunnelRadius * 1.3, _FunnelRadius * 0.3, r);
}

vec4 Paint(Pixel p) {
  vec3 up = vec3(0.0, 1.0, 0.0);
  vec2 at = p.position.xz;
  float foam = 0.0, solid = 1.0, runs = length(_FlowDir.xy);
  if (STREAM) {
    at = vec2((p.uv.x - 0.5) * p.color.g, 0.55 * (p.uv.y - _ScrollPhase));
    up = p.normal;
    foam = p.color.r * smoothstep(0.25, 0.6, Noise(at * 9.0) + 0.4 * p.color.r) + 0.3 * smoothstep(0.62, 0.8, Noise(at * vec2(9.0, 3.0)));
    solid = p.color.a * _Fade * smoothstep(0.0, 0.07, min(p.uv.x, 1.0 - p.uv.x));
  } else if (WHIRL) {
    vec2 out_ = at - _Center.xz;
    float r = length(out_);
    foam = Arms(out_, r) * min(_FunnelDepth * 4.0, 1.0);
    vec2 slope = out_ / max(r, 1e-3) * (Dip(r + 0.02) - Dip(max(r - 0.02, 0.0))) / 0.04;
    up = normalize(vec3(slope.x, 1.0, slope.y));
  } else if (runs > 0.0) {  // drawn out along its way
    vec2 way = _FlowDir.xy / runs;
    at = vec2(dot(at, vec2(-way.y, way.x)), 0.5 * (dot(at, way) - _FlowPhase));
    foam = 0.55 * smoothstep(0.6, 0.85, Noise(at * vec2(8.0, 2.4))) * smoothstep(0.3, 0.6, Noise(at * vec2(1.3, 0.7) + 31.0));
  }
  at /= _Ripples;
  float t = Seconds() * 0.6;
  vec2 slope = vec2(Noise(at * 2.3 + t) - 0.5 + 0.6 * (Noise(at * 5.1 - t) - 0.5), Noise(at * 2.3 + 19.0 - t) - 0.5 + 0.6 * (Noise(at * 5.1 + 7.0 + t) - 0.5));
  vec3 normal = normalize(up + vec3(slope.x * 0.5, 0.0, slope.y * 0.5));
  // A net of light, as on the bottom of a pool.
  float net = smoothstep(0.11, 0.0, abs(Noise(at * 1.7 + slope * 0.6 + t * 0.4) - 0.5)) + 0.7 * smoothstep(0.09, 0.0, abs(Noise(at * 2.6 - slope * 0.5 - t * 0.3 + 11.0) - 0.5));
  float flatness = pow(1.0 - clamp(dot(normal, p.toEye), 0.0, 1.0), 3.0);
  vec4 tint = mix(_DeepColor, _BaseColor, clamp(0.35 + flatness, 0.0, 1.0));
  vec3 color = Lit(Surface(mix(tint.rgb + 0.16 * net, vec3(0.86, 0.95, 1.0), foam), normal, 0.95 - 0.5 * foam, 0.5, 0.0), p);
  color = mix(color, eAmbientSky.rgb * 1.2, 0.35 * flatness);
  return vec4(color, solid * clamp(tint.a + 0.12 * net + 0.2 * flatness + 0.6 * foam, 0.0, 1.0));
}
