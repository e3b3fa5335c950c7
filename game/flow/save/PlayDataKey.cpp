#include "game/flow/save/PlayDataKey.h"

#include "engine/services/Services.h"

namespace Doduva {

using namespace Engine;

namespace {
constexpr std::string_view SaltKey = "tn_save_salt";
}

// A new salt reaches the device with the mirror, after the files that are signed with it: until then they count as
// unverifiable, and not as forged.
std::string PlayDataKey::Resolve(bool createSaltIfMissing) {
  std::string salt = Preferences::GetString(SaltKey);
  if (salt.empty() && createSaltIfMissing) {
    salt = Crypto::RandomGuid();
    Preferences::SetString(SaltKey, salt);
  }
  return salt.empty() ? "" : fmt::format("{}|{}|{}", DODUVA_SAVE_SECRET, Device::AppId(), salt);
}

void PlayDataKey::ClearSalt() {
  Preferences::Delete(SaltKey);
  Preferences::Save();
}

}  // namespace Doduva
