// Pictures and trails: their colours and alpha, nothing else.
#blend Transparent
#doubleSided
#property color _BaseColor #ffffff
#property texture _BaseMap white

#pixel
vec4 Paint(Pixel p) {
  return _BaseColor * p.color * texture(_BaseMap, p.uv);
}
