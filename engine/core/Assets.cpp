#include "engine/core/Assets.h"

#include "engine/core/Log.h"

namespace Engine {

void Asset::Read(std::string_view) {}
AssetType* Assets::FindType(std::string_view) { return nullptr; }
void Assets::Register(AssetType&) {}
std::shared_ptr<Asset> Assets::LoadAs(const AssetType&, std::string_view) { return nullptr; }
std::vector<std::shared_ptr<Asset>> Assets::LoadAllAs(const AssetType&, std::string_view) { return {}; }
SceneObject* Assets::Template(std::string_view) { return nullptr; }
bool Assets::Exists(std::string_view, std::string_view) { return false; }
std::string Assets::Text(std::string_view) { return {}; }

}  // namespace Engine
