// How finely the bodies of people are measured for the wrap. The launcher publishes it with every throw.
#pragma once

namespace Doduva::Bola {

struct WrapFxSettings {
  bool active = false;              // the finer wrap is on; without it the rest has no effect
  float lyingMemberAxisDeg = 55;    // from upright; a member of a bundle leaning further lies
  bool curledAxisEnabled = true;    // a curled body's axis is found, not taken for upright
  float curledAxisMinSpan = 0.3f;   // m
  bool curledBoundClusterReject = true;  // bound people without a clear axis join no bundle
  bool bodyCurveSurface = true;     // surfaces follow bent bodies
  float bodyCurveBendThreshold = 0.45f;  // m, from which a body counts as bent
  int bodyCurveRows = 12;
  float bodyCurveHitRadiusMax = 0.6f;    // m
  int bodyCurveInterval = 1;        // physics steps between measurements
};

}  // namespace Doduva::Bola
