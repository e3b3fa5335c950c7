// The funnel of a tornado: streaks of air that wind up a swaying tube.
#blend Transparent
#doubleSided
#castsNoShadow
#property color _BaseColor #bfeedd
#property color _StreakColor #f6fffb
#property texture _FlowTex gray       // how the air swirls
#property float _Reveal 1             // share that shows, from the ground up
#property float _Width 1
#property float _Erosion 0            // 1: broken up
#property float _Writhe 0             // more than usual
#property float _Phase 0
#property float _GustPeriod 3.5       // s
#property float _GustDepth 0.6
#property float _CurlAmp 1.6          // how far its spine bends; its foot stays
#property float _CurlFreq 1.6
#property float _CurlSpeed 0.45
#property float _WritheAmp 0.5        // of its thickness
#property float _WritheFreq 2.4
#property float _VanishWrithe 1.5
#property float _CalmFloor 0.35       // what is left of all that up to _CalmTop, m
#property float _CalmTop 3.5
#property float _CalmBlend 1.5
#property float _EddyDetail 3
#property float _EddyAmp 0.35
#property float _EddySpeed 0.3

#vertex
void Bend(inout Vertex v) {
  float h = v.uv.y, up = v.position.y - v.origin.y, time = Seconds() + _Phase;
  float scale = v.local.y > 0.001 ? up / v.local.y : 0.0;
  float gust = mix(1.0 - 0.5 * _GustDepth, 1.0 + _GustDepth, 0.5 + 0.5 * sin(6.2832 * time / _GustPeriod));
  float calm = mix(_CalmFloor, 1.0, smoothstep(_CalmTop - _CalmBlend, _CalmTop, up));
  float sway = gust * calm * (1.0 + _VanishWrithe * _Writhe);

  vec2 out2 = (v.position.xz - v.origin.xz) * _Width;
  float angle = 6.2832 * v.uv.x;
  out2 *= 1.0 + 0.3 * _WritheAmp * sway * sin(2.0 * angle + 6.2832 * _WritheFreq * h - 5.0 * time);
  float turn = 6.2832 * _CurlFreq * h * 0.5, t = time * _CurlSpeed * 3.0;
  vec2 spine = vec2(sin(turn - t) + 0.5 * sin(1.7 * turn + 1.3 * t), cos(turn - 0.8 * t) - 0.5 * sin(1.9 * turn - 1.1 * t));
  v.position.xz = v.origin.xz + out2 + spine * (0.4 * _CurlAmp * h * sway * scale);
}

#pixel
vec4 Paint(Pixel p) {
  float h = p.uv.y, time = Seconds() + _Phase;
  vec2 flow = texture(_FlowTex, vec2(p.uv.x * floor(_EddyDetail + 0.5), h * _EddyDetail - time * _EddySpeed)).rg - 0.5;
  float around = 6.2832 * (p.uv.x - 1.6 * time) + 9.0 * h + 6.0 * _EddyAmp * flow.x;
  float streaks = 0.5 + 0.28 * sin(2.0 * around + 3.0 * flow.y) + 0.22 * sin(5.0 * around - 14.0 * h);
  streaks = smoothstep(0.3, 0.95, streaks);

  float shown = smoothstep(_Reveal * 1.15, _Reveal * 1.15 - 0.35, h) * smoothstep(0.0, 0.04, h);
  float whole = smoothstep(_Erosion * 1.2 - 0.2, _Erosion * 1.2, 0.5 + flow.y * 0.9 + 0.001);
  float facing = abs(dot(normalize(p.normal), normalize(p.toEye)));
  float alpha = mix(0.16, 0.78, streaks) * mix(1.0, 0.7, facing) * shown * (_Erosion > 0.0 ? whole : 1.0);
  vec3 light = Ambient(vec3(0.0, 1.0, 0.0)) + 0.55;
  return vec4(mix(_BaseColor.rgb, _StreakColor.rgb, streaks) * min(light, vec3(1.1)), alpha * _BaseColor.a);
}
