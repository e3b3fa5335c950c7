// A target that wants to know how much of it the coils cover. Told every physics step of the wrap, and at the bind.
#pragma once

namespace Doduva::Bola {

namespace Sim {
struct WrapCoverage;
}

class IWrapCoverageReceiver {
 public:
  virtual ~IWrapCoverageReceiver() = default;
  virtual void OnWrapCoverage(const Sim::WrapCoverage& coverage) = 0;
  virtual void OnLoopOverHead() {}  // in place of that when the rope runs over head and legs
};

}  // namespace Doduva::Bola
