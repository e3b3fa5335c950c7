// Blades of grass that lean toward a point, more toward their tips. They keep their length.
#property color _BaseColor #ffffff
#property vector _GatherPoint 0 0 0 0  // in the world
#property float _Bend01 0              // 1: the tips reach it, as far as the blade is long
#property float _InvHeight 1           // 1/m, of the mesh
#property float _SelfCinch 0           // 1: pulled out and in the sheaf, it only hugs its neighbours
#property float _Trodden 0             // 1: it lies as straight as it stood, its leaves apart

#vertex
void Bend(inout Vertex v) {
  float up = clamp(v.local.y * _InvHeight, 0.0, 1.0);
  vec3 grown = vec3(aRowX.y, aRowY.y, aRowZ.y) * v.local.y;  // from the root to this height, unbent
  vec3 across = v.position - v.origin - grown;
  v.position -= across * 0.55 * _Bend01 * (1.0 - _Trodden) * up;  // leaves fold together

  vec2 toward = _GatherPoint.xz - v.origin.xz;
  float far = length(toward), high = max(length(grown), 1e-4);
  float lean = min(far, high * 0.9) * mix(up, 1.0, _Trodden) * _Bend01 * (1.0 - _SelfCinch);
  v.position.xz += toward / max(far, 1e-4) * lean;
  v.position.y -= high - sqrt(max(high * high - lean * lean, 0.0));
}

#pixel
vec4 Paint(Pixel p) {
  return vec4(Lit(Surface(_BaseColor.rgb * p.color.rgb, p.normal, 0.25, 0.6, 0.25), p), 1.0);
}
