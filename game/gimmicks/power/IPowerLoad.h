// A machine that a generator feeds. What a stage means is its own affair.
#pragma once

namespace Doduva {

class IPowerLoad {
 public:
  virtual ~IPowerLoad() = default;
  virtual int Stage() const = 0;        // that it has reached
  virtual void OnPower(int stage) = 0;  // the generator has reached it; some may be left out
  // Whether two bolas may take its generator to the top, where GeneratorTwoHitA or B is on.
  virtual bool AllowsTwoHits() const { return false; }
};

}  // namespace Doduva
