// A slippery patch on the ground, 1 m in radius: water with ripples, or frost.
#blend Transparent
#property color _BaseColor #2f9fe0
#property color _EdgeColor #d8f6ff
#property float _Frost 0              // 1: needles of ice instead of ripples
#property float _FadeRadius 1         // share of its size that shows
#property float _RippleScale 2.2      // ripples from the middle to the edge,
#property float _RippleWorldTiling 0  // or on each metre

// How it spreads. All lengths are shares of its radius.
#property float _RevealRadius 1
#property float _RevealFinger 0       // how uneven its edge is meanwhile
#property float _RevealFingerScale 2.6
#property float _RevealSoftness 0.001
#property float _RevealTipGlow 0
#property float _RevealTipWidth 0.12
#property color _RevealTipColor #ffffff
#property float _RevealRingAmount 0
#property float _RevealRingPhase 0    // where the first ring is
#property float _RevealRingCount 1
#property float _RevealRingSpacing 0.35
#property float _RevealRingWidth 0.05

#pixel
// Where its edge is in this direction; the fingers draw back as it comes to rest.
float RevealEdge(vec2 local, float spreading) {
  vec2 way = local / max(length(local), 0.001) * _RevealFingerScale;
  float finger = Noise(way + 31.0) + 0.5 * Noise(way * 2.3 + 7.0) - 0.75;
  return _RevealRadius * (1.0 + _RevealFinger * finger * spreading) * (1.0 + _RevealSoftness);
}

float Ring(float out01, float at) {
  return smoothstep(_RevealRingWidth, 0.0, abs(out01 - at)) * step(0.0, at) * smoothstep(1.0, 0.8, at);
}

float RipplesAcross(Pixel p) {
  if (_RippleWorldTiling <= 0.0) return _RippleScale;
  return _RippleWorldTiling * length(dFdx(p.position.xz)) / max(length(dFdx(p.local.xz)), 1e-6);
}

vec4 Paint(Pixel p) {
  vec2 at = p.position.xz;
  float out01 = length(p.local.xz) + 0.2 * Noise(at * 2.6) + 0.05 * Noise(at * 9.0);
  float shown = out01 + 1.05 - _FadeRadius * 1.05;
  float inside = 1.0 - smoothstep(0.96, 1.0, shown);
  float rim = smoothstep(0.84, 0.94, shown);

  float spreading = smoothstep(1.0, 0.75, _RevealRadius);
  float edge = RevealEdge(p.local.xz, spreading);
  inside *= smoothstep(edge, edge - _RevealSoftness, out01);
  float tip = smoothstep(edge - _RevealSoftness - _RevealTipWidth, edge - _RevealSoftness, out01) * spreading;
  float rings = Ring(out01, _RevealRingPhase) + step(1.5, _RevealRingCount) * Ring(out01, _RevealRingPhase - _RevealRingSpacing);

  float t = Seconds() * 0.5;
  vec2 slope = vec2(Noise(at * 5.0 + t) - 0.5, Noise(at * 5.0 + 17.0 - t) - 0.5);
  float ripple = smoothstep(0.06, 0.0, abs(fract(length(p.local.xz) * RipplesAcross(p) - t) - 0.5)) * (1.0 - out01);
  float needles = smoothstep(0.09, 0.0, abs(Noise(at * 7.0) - 0.5)) + smoothstep(0.07, 0.0, abs(Noise(at.yx * 15.0 + 5.0) - 0.5)) * 0.6;
  float mark = clamp(max(rim, mix(ripple * 0.6, needles * 0.75, _Frost)), 0.0, 1.0);

  vec3 normal = normalize(vec3(slope.x, mix(3.0, 7.0, _Frost), slope.y));
  vec3 day = Ambient(normal) + eSunColor.rgb;
  vec3 blue = mix(_BaseColor.rgb, _EdgeColor.rgb, mark) * dot(day, vec3(1.0 / 3.0)) / day;  // in yellow light, too
  vec3 color = Lit(Surface(blue, normal, 0.9, 0.3, 0.2), p);
  color += _RevealTipColor.rgb * (tip * _RevealTipGlow + rings * _RevealRingAmount) * 0.5;
  return vec4(color, inside * mix(_BaseColor.a, _EdgeColor.a, mark));
}
