/*
 * Keeps one map from a maker's name to its reading function, built on first use so that static
 * objects can register before main starts.
 */
#include "engine/picture/MeshMaker.h"

#include <map>

namespace Engine {

namespace {
std::map<std::string, MeshMaker::Read, std::less<>>& All() {
  static std::map<std::string, MeshMaker::Read, std::less<>> all;
  return all;
}
}  // namespace

MeshMaker::MeshMaker(std::string name, Read read) { All().emplace(std::move(name), read); }

MeshMaker::Read MeshMaker::Named(std::string_view name) {
  const auto found = All().find(name);
  return found == All().end() ? nullptr : found->second;
}

}  // namespace Engine
