// Riveted sheets of steel with a raised tread, which shine in streaks.
#castsNoShadow
#property color _BaseColor #8ba3b8
#property color _EdgeColor #4c6379         // joints, and what lies in the shadow of the tread
#property float _Sheet 1.1                 // m from joint to joint
#property float _Tread 0.24                // m from one raised bar to the next; 0: smooth
#property color _ShadowColor 0.5 0.58 0.76 // what a shadow leaves of it

#pixel
// Bars that lie across each other in turn. 1 on top of one, its slope in zw.
vec4 Tread(vec2 at) {
  vec2 cell = floor(at), in_ = fract(at) - 0.5;
  float side = mod(cell.x + cell.y, 2.0) * 2.0 - 1.0;
  vec2 along = vec2(0.7071, 0.7071 * side), across = vec2(-along.y, along.x);
  vec2 bar = vec2(dot(in_, along) / 0.52, dot(in_, across) / 0.15);
  float high = 1.0 - dot(bar, bar);
  vec2 slope = (along * bar.x * 0.3 + across * bar.y) * step(0.0, high);
  return vec4(smoothstep(0.0, 0.25, high), smoothstep(-0.9, 0.0, high), slope);
}

vec4 Paint(Pixel p) {
  bool isTop = p.normal.y > 0.7;
  vec2 at = isTop ? p.position.xz : vec2(p.position.x + p.position.z, p.position.y);
  vec2 sheet = at / _Sheet, joint = (0.5 - abs(fract(sheet) - 0.5)) * _Sheet;
  float wide = fwidth(at.x) + fwidth(at.y);
  float fine = isTop && _Tread > 0.0 ? smoothstep(0.6, 0.15, wide / _Tread) : 0.0;
  vec4 tread = Tread(at / max(_Tread, 0.01)) * fine;
  float gap = isTop ? smoothstep(0.018 + wide * 0.5, 0.008, min(joint.x, joint.y)) : 0.0;
  float rivet = isTop ? smoothstep(0.05, 0.05 - wide, length(joint - 0.09)) : 0.0;
  if (rivet > 0.0) tread = vec4(rivet, 1.0, (joint - 0.09) * sign(0.5 - fract(sheet)) * 14.0 * rivet);

  float worn = Hash(floor(sheet)) - 0.5;
  vec3 normal = normalize(p.normal + vec3(tread.z, 0.0, tread.w) * 0.55 + vec3(worn * 0.02, 0.0, worn * 0.03));
  vec3 way = reflect(-p.toEye, normal);

  // The sky as brushed steel shows it: long soft streaks toward the viewer.
  float turn = atan(way.x, way.z) + worn * 0.12;
  float streak = smoothstep(0.35, 0.8, Noise(vec2(turn * 5.0, 2.0)) * 0.75 + Noise(vec2(turn * 17.0, 5.0)) * 0.25);
  vec3 sky = mix(eAmbientEquator.rgb, eAmbientSky.rgb, clamp(way.y, 0.0, 1.0));
  vec3 base = mix(_BaseColor.rgb, _EdgeColor.rgb, max(gap, 0.55 * tread.y * (1.0 - tread.x))) * (1.0 + 0.1 * worn);
  float shadow = SunShadow(p.position, p.normal, p.distance);
  vec3 color = base * mix(_ShadowColor.rgb, vec3(1.0), shadow) * (0.6 + 0.75 * streak * (1.0 - gap)) + sky * base * 0.25;

  vec3 half_ = normalize(eSunDirection.xyz + p.toEye);
  float glint = pow(max(dot(normal, half_), 0.0), 60.0) * shadow;
  vec3 lamps = vec3(0.0), to;
  for (int i = 0; i < int(eLightCount.x); ++i) {
    vec3 lamp = LampLight(i, p.position, to);
    lamps += lamp * (base * max(dot(normal, to), 0.0) + pow(max(dot(normal, normalize(to + p.toEye)), 0.0), 40.0));
  }
  return vec4(Reflected(color + lamps) + eSunColor.rgb * glint * 0.7 + 0.12 * tread.x * streak, 1.0);
}
