// Flames that lick along a band: ropes on fire, arcs behind burning weights. The band's alpha is their strength.
#blend Transparent
#doubleSided
#property color _BaseColor #ffd23c      // inside
#property color _Second #ff5a14         // at their edges
#property float _Gain 3                 // of the strength; what passes 1 makes them thicker
#property float _Tongues 9              // a metre
#property float _Speed 3                // tongues a second along the band

#pixel
uniform float _FireRibbonTime;

vec4 Paint(Pixel p) {
  float side = abs(p.uv.y * 2.0 - 1.0), time = _FireRibbonTime * _Speed, strength = p.color.a * _Gain;
  vec2 at = vec2(p.uv.x * _Tongues - time, p.uv.y * 1.6 + time * 0.4);
  float lick = 0.65 * Noise(at) + 0.35 * Noise(at * vec2(2.3, 1.7) - vec2(time * 0.7, 0.0));
  float heat = lick + 0.35 + 0.3 * min(strength, 1.5) - 1.25 * side;  // ragged edges
  float blur = max(fwidth(heat), 0.04);
  vec3 color = mix(_Second.rgb, _BaseColor.rgb, smoothstep(0.42, 0.5, heat)) * p.color.rgb;
  color += vec3(0.5, 0.4, 0.15) * smoothstep(0.7, 0.85, heat);
  return vec4(color, smoothstep(0.2 - blur, 0.2 + blur, heat) * clamp(strength, 0.0, 1.0));
}
