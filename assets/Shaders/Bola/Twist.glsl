// A line that looks as round as a rope laid of two strands, one darker than the other.
#doubleSided
#property color _BaseColor #ffffff
#property color _Second #b06a3c      // times the base colour: the other strand
#property float _Turns 5.5           // a metre
#property float _Groove 0.45         // how dark it is between the strands
#property float _Smoothness 0.35

#pixel
vec4 Paint(Pixel p) {
  // The normal of a line points across it, -1 to 1 from edge to edge.
  vec3 across = p.normal * (gl_FrontFacing ? 1.0 : -1.0);
  float side = p.uv.y * 2.0 - 1.0;
  float turn = p.uv.x * _Turns + asin(clamp(side, -1.0, 1.0)) / (2.0 * Pi);
  float strand = fract(turn * 2.0);                       // 0 to 1 over each of the two
  float blur = clamp(fwidth(turn * 2.0), 0.02, 0.5);      // far away they melt into one colour
  float second = smoothstep(0.5 - blur, 0.5 + blur, abs(fract(turn) * 2.0 - 1.0));
  float bulge = (strand - 0.5) * 2.0;
  vec3 normal = normalize(across * (side - 0.25 * bulge) + p.toEye * sqrt(max(1.0 - side * side, 0.05)));
  vec4 color = _BaseColor * p.color;
  color.rgb *= mix(vec3(1.0), _Second.rgb, second) * (1.0 - _Groove * (1.0 - blur) * pow(abs(bulge), 6.0));
  return vec4(Lit(Surface(color.rgb, normal, _Smoothness, 0.5, 0.35), p), color.a);
}
