// The canvas and the GUI: flat triangles in pixels, gamma colours.
#vertex
layout(location = 0) in vec4 aPlace;  // position, texture coordinates
layout(location = 1) in vec4 aColor;
uniform vec2 eSize;
out vec2 vUv;
out vec4 vColor;
void main() {
  vUv = aPlace.zw;
  vColor = aColor;
  gl_Position = vec4(aPlace.xy / eSize * 2.0 - 1.0, 0.0, 1.0);
}

#pixel
uniform sampler2D ePicture;
uniform float eIsLinear;  // the texture holds colours, which it gives as linear light
in vec2 vUv;
in vec4 vColor;
out vec4 oColor;
void main() {
  vec4 color = texture(ePicture, vUv);
  if (eIsLinear > 0.5) {
    vec3 high = 1.055 * pow(max(color.rgb, vec3(1e-5)), vec3(1.0 / 2.4)) - 0.055;
    color.rgb = mix(color.rgb * 12.92, high, step(0.0031308, color.rgb));
  }
  oColor = color * vColor;
}
