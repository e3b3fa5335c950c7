// The currency that pays for special bolas: one for every target bound that counts toward a clear. What is spent is
// counted apart, so the balance is all that was earned less that.
#pragma once

#include "game/Names.h"

namespace Doduva {
class Level;
class PlayData;
}  // namespace Doduva

namespace Doduva::Bola {

class BolaProgress {
 public:
  static void NotifyBind(const Level* level);  // once for each; practice places earn nothing

  // Binds earn nothing while one of these lives.
  class [[nodiscard]] Scope {
   public:
    ~Scope();
    Scope(const Scope&) = delete;
    Scope& operator=(const Scope&) = delete;

   private:
    friend class BolaProgress;
    Scope();
  };
  static Scope Suspend() { return {}; }
  static bool IsSuspended();

  // ---- For developers
  static constexpr int MaxDebugCurrency = 1'000'000'000;
  static int GrantDebugCurrency(int amount);  // the balance then
  static int AddClamped(int current, int amount);
  static void ResetEconomy(PlayData& data);
};

}  // namespace Doduva::Bola
