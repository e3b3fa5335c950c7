// The dust round the foot of a tornado, with three whirls that wander through it.
#blend Transparent
#doubleSided
#castsNoShadow
#property color _BaseColor #d8cdb4
#property texture _FlowTex gray       // how the air swirls
#property float _Skirt 1              // its size
#property float _Erosion 0
#property float _Phase 0
#property float _EddyAmp 0.35
#property float _VortexOrbit 1.3      // rad/s
#property float _VortexPeriod 3.2     // s that a whirl lives
#property float _VortexRadius 0.5     // from the middle, share of the dust's radius
#property float _VortexSize 0.26
#property float _VortexSwirl 5.0      // radians
#property float _VortexDensity 0.35
#property float _VortexLift 0.6

#vertex
void Bend(inout Vertex v) {
  float time = Seconds() + _Phase;
  vec2 at = vec2(cos(6.2832 * v.uv.x), -sin(6.2832 * v.uv.x)) * v.uv.y;
  float lift = 0.0;
  for (int i = 0; i < 3; ++i) {
    float life = time / _VortexPeriod + float(i) / 3.0, angle = _VortexOrbit * time + 2.0944 * float(i);
    vec2 middle = vec2(cos(angle), -sin(angle)) * _VortexRadius;
    lift += sin(3.1416 * fract(life)) * exp(-dot(at - middle, at - middle) / (_VortexSize * _VortexSize));
  }
  v.position = v.origin + (v.position - v.origin) * max(_Skirt, 0.001);
  v.position.y += _VortexLift * lift * _Skirt * 0.5 + 0.02;
}

#pixel
vec4 Paint(Pixel p) {
  float time = Seconds() + _Phase, angle = 6.2832 * p.uv.x;
  vec2 at = vec2(cos(angle), -sin(angle)) * p.uv.y;
  float dense = 0.0, twist = 0.0;
  for (int i = 0; i < 3; ++i) {
    float life = fract(time / _VortexPeriod + float(i) / 3.0), turn = _VortexOrbit * time + 2.0944 * float(i);
    vec2 middle = vec2(cos(turn), -sin(turn)) * _VortexRadius;
    float near = sin(3.1416 * life) * exp(-dot(at - middle, at - middle) / (_VortexSize * _VortexSize));
    dense += near;
    twist += near * _VortexSwirl * life;
  }
  vec2 flow = texture(_FlowTex, at * 0.6 + vec2(0.1, 0.07) * time).rg - 0.5;
  float around = angle - 5.0 * time - 5.0 * p.uv.y + twist + 6.0 * _EddyAmp * flow.x;
  float wisps = smoothstep(0.1, 1.0, 0.5 + 0.3 * sin(3.0 * around) + 0.25 * sin(5.0 * around + 8.0 * p.uv.y));
  float edge = smoothstep(1.0, 0.35, p.uv.y + 0.35 * flow.y);
  float alpha = (0.2 + 0.45 * wisps + _VortexDensity * dense) * edge * smoothstep(0.0, 0.3, _Skirt);
  vec3 color = Lit(Surface(_BaseColor.rgb, vec3(0.0, 1.0, 0.0), 0.0, 0.5, 0.0), p);
  return vec4(color, clamp(alpha, 0.0, 0.8) * _BaseColor.a);
}
