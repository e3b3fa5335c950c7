// The engine's own: reads stored scene trees from their texts.
#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace Engine {

class SceneObject;

// Found is told of the tree before its fields are read, so that templates can refer to each other.
// File is what problems name. Null after telling why when nothing could be read.
SceneObject* ReadTemplate(std::string_view text, const std::string& file, const std::string& name,
                          const std::function<void(SceneObject&)>& found);

std::string LastPart(std::string_view path);  // what follows the last slash

}  // namespace Engine
