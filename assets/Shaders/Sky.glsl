// A clear sky in two colours, lightest where it meets the ground.
#property color _Color1 #3f9be8      // zenith
#property color _Color2 #cdeeff      // horizon
#property float _Softness 0.55       // how far up the horizon's colour reaches

#pixel
vec4 Paint(Pixel p) {
  float height = max(-p.toEye.y, 0.0);
  return vec4(mix(_Color2.rgb, _Color1.rgb, pow(height, _Softness)), 1.0);
}
