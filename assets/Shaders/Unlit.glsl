// Shows its colour as it is.
#property color _BaseColor #ffffff
#property texture _BaseMap white

#pixel
vec4 Paint(Pixel p) {
  return _BaseColor * p.color * texture(_BaseMap, p.uv * _BaseMap_ST.xy + _BaseMap_ST.zw);
}
