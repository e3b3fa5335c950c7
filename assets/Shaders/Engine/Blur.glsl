// Halves or doubles a picture softly.
uniform sampler2D ePicture;
uniform vec4 eTexel;
in vec2 vUv;
out vec4 oColor;

void main() {
  vec2 t = eTexel.xy;
  vec3 sum = texture(ePicture, vUv).rgb * 4.0;
  sum += texture(ePicture, vUv + t * vec2(-1, -1)).rgb + texture(ePicture, vUv + t * vec2(1, -1)).rgb;
  sum += texture(ePicture, vUv + t * vec2(-1, 1)).rgb + texture(ePicture, vUv + t * vec2(1, 1)).rgb;
  oColor = vec4(sum / 8.0, 1.0);
}
