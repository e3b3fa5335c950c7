// Brings a vertex to its place. A shader may define
//   void Bend(inout Vertex v)
// below a line "#vertex" to move it on.
struct Vertex {
  vec3 local;     // as the mesh has it
  vec3 position;  // in the world
  vec3 origin;    // where its object stands
  vec3 normal;
  vec2 uv;
  vec4 color;
  vec4 extra;     // handed on to the pixels as it is
  float nearer;   // m that it is drawn nearer to the viewer
};

layout(location = 0) in vec3 aPosition;
layout(location = 1) in vec3 aNormal;
layout(location = 2) in vec2 aUv;
layout(location = 3) in vec4 aColor;
layout(location = 4) in uvec4 aBones;
layout(location = 5) in vec4 aWeights;
layout(location = 6) in vec4 aRowX;  // from the mesh to the world; of a skinned one x is its first bone
layout(location = 7) in vec4 aRowY;
layout(location = 8) in vec4 aRowZ;
layout(location = 9) in vec4 aTint;

uniform float eNearer;
uniform highp sampler2D eBones;

out vec3 vLocal, vPosition, vNormal;
out vec2 vUv;
out vec4 vColor, vExtra;
invariant gl_Position;

#ifdef BENDS
void Bend(inout Vertex v);
#endif

float MetersPerPixel(vec3 position) {  // at that depth, for outlines of even width
  return 2.0 * (eView * vec4(position, 1.0)).z * eScreen.w / eEye.w;
}

#ifdef FULLSCREEN
void main() {
  vec2 corner = vec2(float(gl_VertexID & 1) * 4.0 - 1.0, float(gl_VertexID >> 1) * 4.0 - 1.0);
  vUv = corner * 0.5 + 0.5;
  vec3 ray = vec3(corner / vec2(eProjection[0][0], eProjection[1][1]), 1.0);
  vPosition = eEye.xyz + transpose(mat3(eView)) * ray;
  vLocal = vec3(corner, 0.0);
  vNormal = vec3(0.0, 1.0, 0.0);
  vColor = vec4(1.0);
  vExtra = vec4(0.0);
  gl_Position = vec4(corner, 1.0, 1.0);
}
#else
void main() {
  Vertex v;
  v.local = aPosition;
#ifdef SKINNED
  vec4 rowX = vec4(0.0), rowY = vec4(0.0), rowZ = vec4(0.0);
  for (int i = 0; i < 4; ++i) {
    int bone = int(aRowX.x) + int(aBones[i]);
    ivec2 place = ivec2((bone & 255) * 3, bone >> 8);
    rowX += texelFetch(eBones, place, 0) * aWeights[i];
    rowY += texelFetch(eBones, place + ivec2(1, 0), 0) * aWeights[i];
    rowZ += texelFetch(eBones, place + ivec2(2, 0), 0) * aWeights[i];
  }
#else
  vec4 rowX = aRowX, rowY = aRowY, rowZ = aRowZ;
#endif
  vec4 from = vec4(aPosition, 1.0);
  v.position = vec3(dot(rowX, from), dot(rowY, from), dot(rowZ, from));
  v.origin = vec3(rowX.w, rowY.w, rowZ.w);
  vec3 across = cross(rowY.xyz, rowZ.xyz);
  float side = dot(rowX.xyz, across) < 0.0 ? -1.0 : 1.0;
  v.normal = vec3(dot(across, aNormal), dot(cross(rowZ.xyz, rowX.xyz), aNormal), dot(cross(rowX.xyz, rowY.xyz), aNormal)) * side;
  v.normal = v.normal / max(length(v.normal), 1e-12);
  v.uv = aUv;
  v.color = aColor * aTint;
  v.extra = vec4(0.0);
  v.nearer = eNearer;
#ifdef BENDS
  Bend(v);
#endif
  vLocal = v.local;
  vPosition = v.position;
  vNormal = v.normal;
  vUv = v.uv;
  vColor = v.color;
  vExtra = v.extra;
  vec4 seen = eView * vec4(v.position, 1.0);
  gl_Position = eProjection * seen;
#ifndef SHADOW
  if (v.nearer != 0.0 && seen.z > 0.0) {
    float depth = max(seen.z - v.nearer, seen.z * 0.1);
    gl_Position.z = (eProjection[2][2] * depth + eProjection[3][2]) * (seen.z / depth);
  }
#endif
}
#endif
