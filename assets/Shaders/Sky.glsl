// A clear sky in two colours, lightest where it meets the ground.
#property color _Color1 #2a9dfb      // zenith
#property color _Color2 #c9efff      // horizon
#property float _Softness 0.4        // how far up the horizon's colour reaches

#pixel
vec4 Paint(Pixel p) {
  float height = max(-p.toEye.y, 0.0);
  return vec4(mix(_Color2.rgb, _Color1.rgb, 1.0 - pow(1.0 - height, 1.0 / max(_Softness, 0.01))), 1.0);
}
