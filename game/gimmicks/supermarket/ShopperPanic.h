// As soon as a rope has one shopper, all the others lose their heads, until each of them lies there and sees stars.
// What they do until then is told by those derived from it.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva::ActiveRagdoll {
class RagdollLocomotionSet;
class RagdollWalker;
}  // namespace Doduva::ActiveRagdoll
namespace Doduva::Bola {
class RagdollBindable;
}

namespace Doduva {

class ShopperPanic : public Component {
 public:
  using Person = Bola::RagdollBindable;
  using Walker = ActiveRagdoll::RagdollWalker;

  std::shared_ptr<ActiveRagdoll::RagdollLocomotionSet> runSet;  // how they run; as ever unless set
  FIELDS(runSet)

  bool Triggered() const { return triggeredAt_ >= 0; }
  int FaintCount() const { return faintCount_; }
  const std::string& FaintLog() const { return faintLog_; }  // who, why and after how many seconds

  void OnStart() override;

 protected:
  virtual void Break(Person& bound, const std::vector<Person*>& others) = 0;
  float Elapsed() const;                      // s since then
  bool IsOut(const Person* person) const;     // in a rope, out of play or gone
  void LoseHead(const Person& person) const;  // lets go of his cart, and feels nothing any more but panic
  bool Faint(Person& person, std::string_view why);
  static Walker& WalkerOf(const Person& person);

 private:
  void HandleBound(Person& person);

  std::vector<Ref<Person>> shoppers_;
  float triggeredAt_ = -1;  // s of game time
  int faintCount_ = 0;
  std::string faintLog_;
};

}  // namespace Doduva
