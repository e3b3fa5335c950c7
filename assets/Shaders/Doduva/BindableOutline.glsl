// The shape of a thing, a little larger on every side of the screen: what shows behind it is its outline.
#blend Transparent
#property color _OutlineColor #ffffff
#property float _OutlineWidthPx1080 3       // pixels on a screen 1080 high
#property float _OutlineDepthBiasMeters 0   // away from the viewer

#vertex
void Bend(inout Vertex v) {
  float pixels = _OutlineWidthPx1080 * eScreen.y / 1080.0;
  v.position += v.normal * (pixels * MetersPerPixel(v.position));
  v.nearer -= _OutlineDepthBiasMeters;
}

#pixel
vec4 Paint(Pixel p) { return _OutlineColor; }
