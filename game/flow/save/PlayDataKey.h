// What the progress record is signed with: the build's secret, the app and a salt of this install.
#pragma once

#include <string>

namespace Doduva {

class PlayDataKey {
 public:
  static std::string Resolve(bool createSaltIfMissing);  // empty without a salt
  static void ClearSalt();
};

}  // namespace Doduva
