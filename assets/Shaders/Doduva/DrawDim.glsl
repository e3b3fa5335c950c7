// Covers the whole picture evenly.
#blend Transparent
#property color _DimColor 0 0 0 0.7

#pixel
vec4 Paint(Pixel p) { return _DimColor; }
