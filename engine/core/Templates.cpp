/*
 * Turns the JSON text of a template into a tree of stored objects. ReadTemplate parses it and
 * hands it to a TemplateReader that serves for this one tree. Build and Fill make the objects and
 * components, laying placed templates first and the placing text over them, and queue a task for
 * each component's fields. Finish passes layers down and adds companions, and the queued fields
 * are read last, when every name can be found. Most problems are logged and skipped, but a runtime
 * error that reaches ReadTemplate gives up the whole template.
 */
#include "engine/core/Templates.h"

#include <algorithm>
#include <cctype>
#include <deque>
#include <map>
#include <set>

#include "engine/core/Alike.h"
#include "engine/core/Assets.h"
#include "engine/core/Ids.h"
#include "engine/core/JsonFields.h"
#include "engine/core/Layers.h"
#include "engine/core/Log.h"
#include "engine/core/Scheduler.h"

namespace Engine {

namespace {
// The record has to stay in place while the reader works, since tasks point into it.
struct Source {
  std::string file, name;
  JsonValue record;
};

// A text and the object that it describes; those of placed templates lie inside others.
struct Text {
  const Source* source;
  SceneObject* top;
  const Text* outer;
};

// The names from top down to the object, such as Lamp/Bulb for a Bulb right below the top Lamp.
std::string PathFrom(const SceneObject* top, const SceneObject* object) {
  std::string path = object->Name();
  while (object != top && (object = object->Parent())) path = object->Name() + "/" + path;
  return path;
}

std::vector<std::string> NamesFrom(const SceneObject& object) {
  std::vector<std::string> names{object.Name()};
  for (const SceneObject* child : object.Children())
    for (std::string& name : NamesFrom(*child)) names.push_back(std::move(name));
  return names;
}
}  // namespace

// First all objects and components are made, then fields are read, so that any name can be found.
class TemplateReader {
 public:
  SceneObject* Read(Source source, const std::function<void(SceneObject&)>& found) {
    const Ids::Storing storing;
    const Source& own = sources_.emplace("", std::move(source)).first->second;
    auto* top = new SceneObject(own.name, nullptr, SceneObject::Made::Stored);
    try {
      Build(*top, own, nullptr);
    } catch (...) {
      // Until it is returned, the half-built tree belongs to nobody else and has to be freed here.
      Scheduler::Discard(*top);
      throw;
    }
    Finish(*top, 0);
    // The caller gets the tree while its fields are still unread, but with all objects, components
    // and layers in place.
    found(*top);
    for (const Task& task : tasks_) ReadFields(task);
    return top;
  }

 private:
  struct Task {  // fields to be read
    Component* component;
    const JsonValue* fields;
    const Text* text;
  };

  // Makes an object what a text says.
  void Build(SceneObject& object, const Source& source, const Text* outer) {
    object.name_ = source.name;
    Fill(object, source.record, texts_.emplace_back(Text{&source, &object, outer}));
  }

  // Brings an object to what a node says, over what it is already.
  void Fill(SceneObject& object, const JsonValue& node, const Text& text) {
    JsonReader reader(node, TellOf(text, object, ""));
    reader.Field("name", object.name_);  // for what is told of its template, which brings a name of its own
    if (const JsonValue* paths = reader.Take("template")) {
      if (paths->is_array())  // each lies over those before it
        for (const JsonValue& path : *paths) PlaceTemplate(object, path, text);
      else
        PlaceTemplate(object, *paths, text);
      // Placing a template on the top object has given it that template's name. If Lamp places
      // Base on its top, it is called Base by now and becomes Lamp again, unless the node has a
      // name of its own.
      if (&object == text.top) object.name_ = text.source->name;
      reader.Field("name", object.name_);
    }
    reader.Field("active", object.active_);
    const auto readPlace = [&](const char* field, auto& place) {
      // Read into a copy, so that a value with an infinite component is told of and leaves the old
      // place untouched.
      auto read = place;
      reader.Field(field, read);
      for (int i = 0; i < read.length(); ++i)
        if (!IsFinite(read[i])) return Tell(text, object, field, "finite numbers are expected");
      place = read;
    };
    // A single number is a likely slip for a turn about the vertical axis: 90 is answered with the
    // hint [0, 90, 0]. Zero passes without a word.
    if (const JsonValue* turn = reader.Take("rotation"); turn && turn->is_number() && *turn != 0)
      Tell(text, object, "rotation", fmt::format("degrees about each axis are expected: [0, {}, 0]", turn->dump()));
    readPlace("position", object.localPosition_);
    readPlace("rotation", object.localRotation_);
    readPlace("scale", object.localScale_);
    if (std::string layer; reader.Take("layer")) {
      reader.Field("layer", layer);
      // An unknown name is kept as a negative number, which Finish passes over, so that object
      // takes its parent's layer.
      layers_[&object] = Layers::Named(layer);
      if (layers_[&object] < 0) Tell(text, object, "layer", Layers::WhyNone(layer));
    }
    // Comes after the templates, whose objects it changes, and before this node's own children,
    // which it therefore can't reach.
    if (const JsonValue* changes = reader.Take("set")) Change(object, *changes, text);
    if (!node.is_object()) return;
    for (const auto& [key, value] : node.items())
      if (std::isupper(static_cast<unsigned char>(key[0]))) AddComponents(object, *reader.Take(key), key, text);
    if (const JsonValue* children = reader.Take("children")) {
      if (!children->is_array())
        Tell(text, object, "children", "a list [ … ] is expected");
      else
        for (const JsonValue& child : *children)
          Fill(*new SceneObject("Object", &object, SceneObject::Made::Stored), child, text);
    }
    reader.TellUnknown();
  }

  void PlaceTemplate(SceneObject& object, const JsonValue& path, const Text& text) {
    if (!path.is_string() || path == "") return Tell(text, object, "template", "the path of a template is expected");
    const Source* source = Open(path.get<std::string>());
    if (!source) return Tell(text, object, "template", Assets::WhyNone("template", path.get<std::string>()));
    // Only the chain of enclosing texts is checked, so the same template may stand twice side by
    // side. Files are compared too, because the outermost text is stored under another key and
    // would be a different Source when opened by its path.
    for (const Text* at = &text; at; at = at->outer)
      if (at->source == source || at->source->file == source->file)
        return Tell(text, object, "template", fmt::format("{} would contain itself", path.dump()));
    // Nesting multiplies quickly: with fourteen files that each place the next one twice there are
    // 16383 texts, and a fifteenth would make 32767.
    constexpr int most = 20'000;  // large levels place some hundreds
    if (texts_.size() >= most) throw std::runtime_error(fmt::format("it places more than {} templates", most));
    Build(object, *source, &text);
    // Noted before the placing text can rename the object. If Bulb is placed and called Left,
    // objects inside it can still refer to it as Bulb.
    innerNames_.emplace(&object, object.name_);
  }

  const Source* Open(const std::string& path) {
    // Each template is parsed once, however often it is placed. A failure isn't remembered, so it
    // is tried again, but told only once.
    const auto known = sources_.find(path);
    if (known != sources_.end()) return &known->second;
    const std::string file = path + ".json";
    if (!Assets::Exists(path)) return nullptr;
    try {
      const auto warn = [&](const std::string& problem) { TellOnce(fmt::format("{}: {}", file, problem)); };
      return &sources_.emplace(path, Source{file, LastPart(path), ParseJson(Assets::Text(file), warn)}).first->second;
    } catch (const std::runtime_error& error) {
      TellOnce(fmt::format("{}: {}", file, error.what()));
      return nullptr;
    }
  }

  // "Bulb": a node that lies over that object; "Bulb/Light": fields of its component.
  void Change(SceneObject& object, const JsonValue& changes, const Text& text) {
    if (!changes.is_object()) return Tell(text, object, "set", "a map { … } is expected");
    for (const auto& [path, value] : changes.items()) {
      const std::size_t slash = path.rfind('/');
      const std::string last = LastPart(path);
      // An object of that path comes before a component. For Bulb/Light, if no such object exists,
      // Bulb is the owner and Light the component; without a slash the owner is the object itself.
      if (SceneObject* changed = Inside(object, path)) {
        Fill(*changed, value, text);
      } else if (SceneObject* owner = Inside(object, slash == path.npos ? "" : path.substr(0, slash));
                 owner && ComponentDetail::Find(last)) {
        AddComponents(*owner, value, last, text);
      } else {
        Tell(text, object, "set", fmt::format("there is no {}{}", path, ButAlike(path, NamesFrom(object))));
      }
    }
  }

  void AddComponents(SceneObject& object, const JsonValue& value, const std::string& name, const Text& text) {
    const ComponentType* type = ComponentDetail::Find(name);
    if (!type || !type->make) {
      for (const char* field :
           {"name", "template", "active", "position", "rotation", "scale", "layer", "set", "children"})
        if (IsSameWord(name, field)) return Tell(text, object, name, fmt::format("it is written {}", field));
      return Tell(text, object, name, "there is no such component" + ButAlike(name, ComponentDetail::Names()));
    }
    std::vector<Component*> present;
    for (const auto& component : object.components_)
      if (component->type_ == type) present.push_back(component.get());
    const std::size_t count = value.is_array() ? value.size() : 1;
    if (type->single && count > 1) Tell(text, object, name, "an object can have only one");
    // A value that isn't a list counts as one entry, and an empty list adds nothing. For a type
    // that allows only one, the first entry is used and the others are dropped.
    for (std::size_t i = 0; i < (type->single ? std::min<std::size_t>(count, 1) : count); ++i) {
      // Entries go over the components already there, in order, and only the surplus is made. If a
      // template brought one Light and the text lists two, the first changes that one and the
      // second is new.
      Component* component = i < present.size() ? present[i] : Scheduler::MakeComponent(object, *type);
      // A component may get several tasks. Those of a placed template are queued before those of
      // the text that places it, so the outer text is read later and wins.
      tasks_.push_back({component, value.is_array() ? &value[i] : &value, &text});
    }
  }

  // Layers go down to the children, and companions that the text left out are added.
  void Finish(SceneObject& object, int layer) {
    if (const auto own = layers_.find(&object); own != layers_.end() && own->second >= 0) layer = own->second;
    object.layer_ = layer;
    // By index, as companions are appended to this list while it is walked and are then asked for
    // companions of their own.
    for (std::size_t i = 0; i < object.components_.size(); ++i)
      Scheduler::AddCompanions(object, *object.components_[i]->type_);
    for (SceneObject* child : object.children_) Finish(*child, layer);
  }

  // ---- Fields ----

  class Reader final : public JsonReader {
   public:
    Reader(const Task& task, const TemplateReader& all, Tell tell)
        : JsonReader(*task.fields, std::move(tell)), from_(task.component->Owner()), all_(all) {}

   protected:
    SceneObject* ObjectAt(const std::string& path) override {
      SceneObject* found = all_.Find(from_, path);
      for (const SceneObject* beside :
           found && found->parent_ ? found->parent_->children_ : std::vector<SceneObject*>())
        if (beside != found && beside->name_ == found->name_ && path.ends_with(found->name_)) {
          Problem(fmt::format("there are several objects {}, and this means the first", path));
          break;
        }
      return found;
    }
    std::vector<std::string> ObjectNames() const override { return NamesFrom(from_.Root()); }

   private:
    SceneObject& from_;
    const TemplateReader& all_;
  };

  void ReadFields(const Task& task) {
    Component& component = *task.component;
    Reader reader(task, *this, TellOf(*task.text, component.Owner(), component.Type().name));
    reader.Field("enabled", component.enabled_);
    if (component.Type().visit) component.Type().visit(component, reader);
    reader.TellUnknown();
  }

  // The nearest object of that name: below the one that asks, then it itself, then the same with its parent, and so on.
  // An object of a placed template also answers to the name that it has there, for those inside.
  SceneObject* Find(SceneObject& from, const std::string& path) const {
    if (path == "." || path == "..") return path == "." ? &from : from.parent_;
    if (path.starts_with("./")) return Inside(from, path.substr(2));
    // The part after the dots is sought only below the parent: ../Door becomes ./Door asked from
    // there. At the root there is no parent and nothing is found.
    if (path.starts_with("../")) return from.parent_ ? Find(*from.parent_, "./" + path.substr(3)) : nullptr;
    const std::string first = path.substr(0, path.find('/'));
    // From House/Room/Switch, a Lamp in Room is found before one that stands directly in House,
    // since Room is searched first.
    for (SceneObject* at = &from; at; at = at->parent_) {
      if (SceneObject* found = Inside(*at, path)) return found;
      if (SceneObject* found = Below(*at, path)) return found;
      const auto [begin, end] = innerNames_.equal_range(at);
      for (auto name = begin; name != end; ++name)
        if (name->second == first) return first.size() == path.size() ? at : at->AtPath(path.substr(first.size() + 1));
    }
    return nullptr;
  }

  // A path that begins at the object or anywhere below it.
  static SceneObject* Below(SceneObject& object, std::string_view path) {
    const std::size_t end = path.find('/');
    if (object.name_ == path.substr(0, end)) {
      if (end == path.npos) return &object;
      // A Bulb that lacks the rest of the path doesn't end the search, as another one further down
      // may have it.
      if (SceneObject* found = object.AtPath(path.substr(end + 1))) return found;
    }
    return Inside(object, path);
  }
  // The same, but itself only for an empty path.
  static SceneObject* Inside(SceneObject& object, std::string_view path) {
    if (path.empty()) return &object;
    // Depth first: a match deep below the first child comes before the second child itself.
    for (SceneObject* child : object.children_)
      if (SceneObject* found = Below(*child, path)) return found;
    return nullptr;
  }

  // ---- Problems ----

  JsonReader::Tell TellOf(const Text& text, const SceneObject& object, const std::string& component) {
    // Holds references to the text and the object, so it must not outlive them. The component's
    // name is copied. Light and color are joined to Light.color, and the dot is left out if either
    // is empty.
    return [this, &text, &object, component](const std::string& field, const std::string& problem) {
      Tell(text, object, component + (component.empty() || field.empty() ? "" : ".") + field, problem);
    };
  }
  void Tell(const Text& text, const SceneObject& object, const std::string& field, const std::string& problem) {
    TellOnce(fmt::format("{}: {}{}{}: {}", text.source->file, PathFrom(text.top, &object), field.empty() ? "" : ", ",
                         field, problem));
  }
  void TellOnce(const std::string& problem) {  // a template may be placed many times
    if (told_.insert(problem).second) Log::Error(problem);
  }

  // Texts and tasks point into these. A map doesn't move its entries when others are added, so the
  // pointers stay valid.
  std::map<std::string, Source> sources_;  // by path; its own under ""
  // A deque, because appending to it leaves references to earlier texts valid, and Fill holds one
  // while further templates are placed.
  std::deque<Text> texts_;
  std::vector<Task> tasks_;
  std::map<const SceneObject*, int> layers_;
  // Several names for one object are possible, as templates can be laid over each other on it.
  std::multimap<const SceneObject*, std::string> innerNames_;
  std::set<std::string> told_;
};

// Returns null after logging if the text can't be parsed, isn't an object or places too many
// templates. Otherwise the tree goes to the caller.
SceneObject* ReadTemplate(std::string_view text, const std::string& file, const std::string& name,
                          const std::function<void(SceneObject&)>& found) {
  try {
    const auto warn = [&](const std::string& problem) { Log::Error(fmt::format("{}: {}", file, problem)); };
    JsonValue record = ParseJson(text, warn);
    if (!record.is_object()) throw std::runtime_error("a template is an object { … }");
    return TemplateReader().Read({file, name, std::move(record)}, found);
  } catch (const std::runtime_error& error) {
    Log::Error(fmt::format("{}: {}", file, error.what()));
    return nullptr;
  }
}

}  // namespace Engine
