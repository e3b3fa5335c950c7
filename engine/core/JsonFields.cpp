/*
 * Reads and writes records as JSON through the field visitor. ParseJson turns text into a tree of
 * values; JsonReader walks a record's fields and keeps a stack of levels, each pointing to the
 * value where it stands. Helper functions convert single values and throw a Misfit, which becomes
 * a problem told with the field's path, so one bad field does not stop the rest. Keys that no
 * field asked for are gathered on leaving a record and told by TellUnknown at the end. JsonWriter
 * keeps a similar stack and fills in the value on top.
 */
#include "engine/core/JsonFields.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/core/Alike.h"
#include "engine/core/Assets.h"
#include "engine/core/Layers.h"
#include "engine/core/SceneObject.h"

namespace Engine {

// Arrays are searched at any depth, objects are not. The texts "inf" and "nan" are no numbers
// here; HoldsEndless looks for those.
bool Limits::IsPassedBy(const JsonValue& value) {
  if (value.is_array()) return std::any_of(value.begin(), value.end(), IsPassedBy);
  return value.is_number() && std::abs(value.get<double>()) > Number;
}
std::string Limits::WhyTooLarge() { return fmt::format("the number is too large: {} is the most", int(Number)); }

namespace {
// Knows in which line it stands.
struct LineCounter {
  using iterator_category = std::input_iterator_tag;
  using value_type = char;
  using difference_type = std::ptrdiff_t;
  using pointer = const char*;
  using reference = const char&;
  const char* at;
  // A pointer, so that all copies of the iterator the parser makes count into the same variable.
  int* line;
  const char& operator*() const { return *at; }
  LineCounter& operator++() {
    // A line break counts once it has been passed, so the character itself still belongs to the
    // line it ends.
    if (*at++ == '\n') ++*line;
    return *this;
  }
  bool operator==(const LineCounter& other) const { return at == other.at; }
};

// "[json.exception.parse_error.101] parse error at line 3, …; last read: 'x'". Of a letter x may be the first part.
std::string WhatIsWrong(const JsonValue::exception& exception, std::string_view text) {
  std::string what = exception.what();
  // Drops the library's tag in brackets, up to the space behind it.
  what.erase(0, std::min(what.find("] ") + 2, what.size()));
  const auto* place = dynamic_cast<const JsonValue::parse_error*>(&exception);
  // The parser stops after a single byte, which may be the first of a longer UTF-8 character. The
  // bytes that continue it are put in before the closing quotation mark. With é, bytes C3 A9, it
  // stops after C3; A9 & C0 is 80, so A9 is added and the message stays valid text. For other
  // exceptions the loop starts at the end and does nothing.
  for (std::size_t i = place ? place->byte : text.size(); i < text.size() && (text[i] & 0xC0) == 0x80; ++i)
    what.insert(what.find_last_not_of('\'') + 1, 1, text[i]);
  return what;
}
}  // namespace

// Throws a runtime_error with a readable message when the text can't be parsed or is nested too
// deep. Comments in the text are allowed. A key that stands twice is no error, it goes to warn if
// there is one.
JsonValue ParseJson(std::string_view text, const std::function<void(const std::string&)>& warn) {
  int line = 1;
  std::vector<std::vector<std::string>> open;  // keys of the objects round the present place
  const auto watch = [&](int depth, JsonValue::parse_event_t event, JsonValue& parsed) {
    // This is no exception of the JSON library, so the catch below lets it pass with its message
    // unchanged.
    if (depth > Limits::Depth) throw std::runtime_error(fmt::format("is nested more than {} deep", Limits::Depth));
    // True keeps the value in the result. Without a listener there is no need to track keys.
    if (!warn) return true;
    if (event == JsonValue::parse_event_t::object_start) open.emplace_back();
    if (event == JsonValue::parse_event_t::object_end) open.pop_back();
    if (event == JsonValue::parse_event_t::key) {
      const auto& key = parsed.get_ref<const std::string&>();
      // A key comes after the start of its object, so open has a last entry here. Inner objects
      // have entries of their own: the same key in two nested objects is no repetition.
      if (std::find(open.back().begin(), open.back().end(), key) != open.back().end())
        warn(fmt::format("line {}: \"{}\" stands twice in one place", line, key));
      open.back().push_back(key);
    }
    return true;
  };
  try {
    const char* const end = text.data() + text.size();
    return JsonValue::parse(LineCounter{text.data(), &line}, LineCounter{end, &line}, watch, true, true);
  } catch (const JsonValue::exception& exception) {
    throw std::runtime_error(WhatIsWrong(exception, text));
  }
}

// ---- Parts of values, thrown back when they don't fit ------------------------------------------------

namespace {
// Thrown by the converters below, which know the value but not the field it is for; READ_ANY
// catches it and adds the path.
struct Misfit : std::runtime_error {
  using runtime_error::runtime_error;
};

// JSON has no numbers for infinity and NaN, so three texts stand for them, the same that Text
// writes.
double Number(const JsonValue& value) {
  if (value.is_number()) return value.get<double>();
  if (value == "inf") return Infinity;
  if (value == "-inf") return -Infinity;
  if (value == "nan") return NaN;
  throw Misfit("a number is expected");
}

bool HoldsEndless(const JsonValue& value) {
  if (value.is_array()) return std::any_of(value.begin(), value.end(), HoldsEndless);
  return value == "inf" || value == "-inf" || value == "nan";
}

float Single(const JsonValue& value) {
  const double number = Number(value);
  const auto single = static_cast<float>(number);
  // 1e39 fits a double but becomes infinite as a float and is refused, while an "inf" that was
  // meant passes.
  if (std::isinf(single) && !std::isinf(number)) throw Misfit("the number is too large");
  return single;
}

template <int size>
glm::vec<size, float> Vector(const JsonValue& value) {
  // One number fills all parts: 2 becomes (2, 2, 2).
  if (value.is_number()) return glm::vec<size, float>(Single(value));
  if (!value.is_array() || value.size() != size) throw Misfit(fmt::format("{} numbers are expected", size));
  glm::vec<size, float> vector;
  for (int i = 0; i < size; ++i) vector[i] = Single(value[static_cast<std::size_t>(i)]);
  return vector;
}

// Lists are taken as linear values, just as JsonWriter writes them; hexadecimal texts are
// gamma-encoded and converted. "#f80" is doubled to "ff8800" and completed to "ff8800ff", so red
// is 255 / 255 = 1 and green 136 / 255 = 0.533 before the conversion.
Color ColorOf(const JsonValue& value) {
  if (value.is_array() && (value.size() == 3 || value.size() == 4))
    return {Single(value[0]), Single(value[1]), Single(value[2]), value.size() == 4 ? Single(value[3]) : 1.0f};
  const Misfit misfit("a colour is expected: \"#ff8800\", \"#ff8800cc\" or [r, g, b, a]");
  if (!value.is_string()) throw misfit;
  std::string digits = value.get<std::string>();
  // With the digits checked here and their count below, stoul can neither fail nor exceed 32 bits.
  if (digits.empty() || digits[0] != '#' || digits.find_first_not_of("0123456789abcdefABCDEF", 1) != digits.npos)
    throw misfit;
  digits.erase(0, 1);
  if (digits.size() == 3 || digits.size() == 4) {  // one digit stands for two
    std::string doubled;
    for (const char digit : digits) doubled.append(2, digit);
    digits = doubled;
  }
  if (digits.size() == 6) digits += "ff";
  if (digits.size() != 8) throw misfit;
  const auto bits = static_cast<std::uint32_t>(std::stoul(digits, nullptr, 16));
  const auto part = [&](int shift) { return static_cast<float>(bits >> shift & 255u) / 255.0f; };
  return GammaToLinear({part(24), part(16), part(8), part(0)});
}

Curve CurveOf(const JsonValue& value) {
  if (value.is_number()) return Curve::Constant(Single(value));
  if (value == "linear") return Curve::Linear(0, 0, 1, 1);
  if (value == "ease") return Curve::EaseInOut(0, 0, 1, 1);
  const Misfit misfit(
      "a curve is expected: a number, \"linear\", \"ease\" or keys [time, value, slope before, slope after]");
  if (!value.is_array()) throw misfit;
  Curve curve;
  for (const JsonValue& key : value) {
    if (!key.is_array() || key.size() < 2 || key.size() > 4) throw misfit;
    // Missing slopes are 0; with one slope given, it holds on both sides of the key.
    const float in = key.size() > 2 ? Single(key[2]) : 0.0f;
    curve.keys.push_back({Single(key[0]), Single(key[1]), in, key.size() > 3 ? Single(key[3]) : in});
  }
  // Evaluation can rely on keys in order of time. A stable sort keeps keys of equal time as they
  // were written, so a jump keeps its direction.
  std::stable_sort(curve.keys.begin(), curve.keys.end(), [](const auto& a, const auto& b) { return a.time < b.time; });
  return curve;
}

// [[time, what], …], or what alone, evenly spread over 0 to 1.
template <class Take>
void EachTimed(const JsonValue& list, Take take) {
  // Three entries without times get 0, 0.5 and 1. A single one gets 0, and the lower bound of 1
  // keeps that from being a division by zero.
  const float spans = std::max(static_cast<float>(list.size()) - 1, 1.0f);
  for (std::size_t i = 0; i < list.size(); ++i) {
    const JsonValue& key = list[i];
    // Two parts mean a time and its value. A colour written as a list has three or four and so
    // isn't mistaken for one.
    if (key.is_array() && key.size() == 2)
      take(Single(key[0]), key[1]);
    else
      take(static_cast<float>(i) / spans, key);
  }
}

// A text or a plain list gives colours whose alphas become alpha keys at the same times. An object
// names both lists itself and returns early, so its alphas come from "alphas" alone.
Gradient GradientOf(const JsonValue& value) {
  Gradient gradient;
  const auto addColor = [&](float time, const JsonValue& color) { gradient.colors.push_back({time, ColorOf(color)}); };
  if (value.is_string()) {
    addColor(0, value);
  } else if (value.is_array()) {
    EachTimed(value, addColor);
  } else if (value.is_object()) {
    for (const auto& [key, list] : value.items()) {
      if (key == "colors" && list.is_array())
        EachTimed(list, addColor);
      else if (key == "alphas" && list.is_array())
        EachTimed(list, [&](float time, const JsonValue& alpha) { gradient.alphas.push_back({time, Single(alpha)}); });
      else
        throw Misfit("a gradient has lists of \"colors\" and \"alphas\"");
    }
    return gradient;
  } else {
    throw Misfit("a gradient is expected: a list of colours, or { \"colors\": …, \"alphas\": … }");
  }
  for (const auto& key : gradient.colors) gradient.alphas.push_back({key.time, key.color.a});
  return gradient;
}

// Takes the bits as a number, one name, or a list of names worked off in order. ["Everything",
// "-Water"] sets all bits and then clears that of Water; the other way round, Everything would set
// it again.
LayerMask LayersOf(const JsonValue& value) {
  if (value.is_number_unsigned() && value.get<std::uint64_t>() <= Layers::All) return {value.get<unsigned>()};
  const std::vector<JsonValue> names =
      value.is_array() ? value.get<std::vector<JsonValue>>() : std::vector<JsonValue>{value};
  LayerMask mask{0};
  for (const JsonValue& entry : names) {
    if (!entry.is_string()) throw Misfit("names of layers are expected");
    std::string name = entry.get<std::string>();
    const bool takeOut = name.starts_with('-');
    if (takeOut) name.erase(0, 1);
    unsigned bits = 0;
    if (name == "Everything")
      bits = Layers::All;
    else if (const int layer = Layers::Named(name); layer >= 0)
      bits = 1u << layer;
    else if (name != "Nothing")
      throw Misfit(Layers::WhyNone(name));
    mask.bits = takeOut ? mask.bits & ~bits : mask.bits | bits;
  }
  return mask;
}

// Accepts 3.0 as 3 but not 3.5. Low and high are inclusive.
std::int64_t WholeOf(const JsonValue& value, std::int64_t low, std::int64_t high) {
  const Misfit misfit(
      fmt::format("a whole number{} is expected", low == INT64_MIN ? "" : fmt::format(" from {} to {}", low, high)));
  if (value.is_number_float()) {
    const double number = value.get<double>();
    // Up to 1e15 a double holds whole numbers exactly, so the conversion below loses nothing.
    if (number != std::floor(number) || std::abs(number) > 1e15) throw misfit;
  } else if (!value.is_number_integer() || (value.is_number_unsigned() && value.get<std::uint64_t>() > INT64_MAX)) {
    throw misfit;
  }
  const auto whole = value.get<std::int64_t>();
  if (whole < low || whole > high) throw misfit;
  return whole;
}
}  // namespace

// ---- Reading ---------------------------------------------------------------------------------------

// Takes what the expression gives, or tells why it can't be had.
#define READ(value, ...)                                                                          \
  if (hasLimits_ && Limits::IsPassedBy(Here())) return Problem(Limits::WhyTooLarge());            \
  if (!takesEndless_ && HoldsEndless(Here())) return Problem("a number with an end is expected"); \
  READ_ANY(value, __VA_ARGS__)
// The assignment happens after the expression has succeeded, so a field keeps its former value
// when the text doesn't fit. Exceptions other than Misfit pass through.
#define READ_ANY(value, ...)       \
  try {                            \
    value = __VA_ARGS__;           \
  } catch (const Misfit& misfit) { \
    Problem(misfit.what());        \
  }

// The lowest level is the record itself, without a name. Levels point into the record, which must
// therefore outlive the reader.
JsonReader::JsonReader(const JsonValue& record, Tell tell) : tell_(std::move(tell)) {
  levels_.push_back({&record, {}, 0, 0, 0});
}

// Joins the levels above the record, for example "doors[2].bar". A level without a name is an
// element of a list.
std::string JsonReader::FieldPath() const {
  std::string path;
  for (std::size_t i = 1; i < levels_.size(); ++i) {
    const Level& level = levels_[i];
    if (level.name.empty()) {
      path += fmt::format("[{}]", level.index);
    } else {
      if (!path.empty()) path += '.';
      path += level.name;
    }
  }
  return path;
}

void JsonReader::Problem(const std::string& problem) { tell_(FieldPath(), problem); }

// Looks up a field in the present record and marks it as asked for. The lists asked_ and known_
// are shared by all levels; each level owns the part from its firstAsked and firstKnown on.
const JsonValue* JsonReader::Take(std::string_view name) {
  Level& level = levels_.back();
  if (!level.value->is_object()) {
    // The flag is set below, so the remaining fields of the same record don't repeat the problem.
    if (!level.isRecord) Problem("a record { … } is expected");
    level.isRecord = true;
    return nullptr;
  }
  level.isRecord = true;
  // Noted even if the key is missing, since NoteUnknown offers these names for misspelt ones.
  known_.push_back(name);
  const auto found = level.value->find(name);
  if (found == level.value->end()) return nullptr;
  // Each value is noted once, even if two fields ask for the same key, because NoteUnknown
  // compares the count with the record's size.
  if (std::find(asked_.begin() + static_cast<std::ptrdiff_t>(level.firstAsked), asked_.end(), &*found) == asked_.end())
    asked_.push_back(&*found);
  return &*found;
}

// Gathers keys that no field asked for. The path is built now, as the level is about to go.
void JsonReader::NoteUnknown() {
  const Level& level = levels_.back();
  // With three keys and three asked for, nothing can be left over and the search is spared.
  if (!level.value->is_object() || asked_.size() - level.firstAsked >= level.value->size()) return;
  const std::vector<std::string> known(known_.begin() + static_cast<std::ptrdiff_t>(level.firstKnown), known_.end());
  for (const auto& [key, value] : level.value->items())
    if (std::find(asked_.begin() + static_cast<std::ptrdiff_t>(level.firstAsked), asked_.end(), &value) == asked_.end())
      unknown_.emplace_back(FieldPath(), fmt::format("there is no field {}{}", key, ButAlike(key, known)));
}

// False for a filled record in which no field has found its key, a sign that it is of another
// kind.
bool JsonReader::FitsAnything() const { return !Here().is_object() || Here().empty() || !asked_.empty(); }

// The outermost record is never left, so its unknown keys are noted here.
void JsonReader::TellUnknown() {
  NoteUnknown();
  // The list is emptied before telling, so each entry is told once.
  for (const auto& [record, problem] : std::exchange(unknown_, {})) tell_(record, problem);
}

// A missing key gives false, and the field keeps its value.
bool JsonReader::Enter(std::string_view name) {
  const JsonValue* value = Take(name);
  // Take has already added this value to asked_, so the new level's part starts behind it and
  // Leave doesn't drop it from the parent's part.
  if (value) levels_.push_back({value, name, 0, asked_.size(), known_.size()});
  return value != nullptr;
}

bool JsonReader::EnterElement(std::size_t index) {
  const JsonValue& list = Here();
  // Also false when the value is no list at all, so that after the problem from ListSize the
  // present elements stay untouched.
  if (!list.is_array() || index >= list.size()) return false;
  levels_.push_back({&list[index], {}, index, asked_.size(), known_.size()});
  return true;
}

void JsonReader::Leave() {
  // A value read whole, such as a gradient or an asset's record, never went through Take, so its
  // keys aren't called unknown.
  if (levels_.back().isRecord) NoteUnknown();
  // Cuts the shared lists back to the parent's part.
  asked_.resize(levels_.back().firstAsked);
  known_.resize(levels_.back().firstKnown);
  levels_.pop_back();
}

// On a misfit the present size comes back, so the visitor doesn't shorten the list.
std::size_t JsonReader::ListSize(std::size_t present) {
  if (Here().is_array()) return Here().size();
  Problem("a list [ … ] is expected");
  return present;
}

std::vector<std::string> JsonReader::MapKeys(const std::vector<std::string>& present) {
  if (!Here().is_object()) {
    Problem("a map { … } is expected");
    // The visitor erases keys that are missing from this answer, so giving back the present ones
    // keeps the map.
    return present;
  }
  std::vector<std::string> keys;
  for (const auto& [key, value] : Here().items()) keys.push_back(key);
  return keys;
}

bool JsonReader::IsNull(bool) { return Here().is_null(); }

void JsonReader::Value(bool& value) {
  if (Here().is_boolean())
    value = Here().get<bool>();
  else
    Problem("true or false is expected");
}
void JsonReader::Value(std::int64_t& value) { READ(value, WholeOf(Here(), INT64_MIN, INT64_MAX)) }
// The bounds are those of the field's own type, so the visitor's cast back to it can't cut
// anything off.
void JsonReader::Whole(std::int64_t& value, std::int64_t low, std::int64_t high) {
  READ(value, WholeOf(Here(), low, high))
}
void JsonReader::Value(double& value) { READ(value, Number(Here())) }
void JsonReader::Value(float& value) { READ(value, Single(Here())) }
void JsonReader::Value(std::string& value) {
  if (Here().is_string())
    value = Here().get<std::string>();
  else
    Problem("a text is expected");
}
void JsonReader::Value(Vec2& value) { READ(value, Vector<2>(Here())) }
void JsonReader::Value(Vec3& value) { READ(value, Vector<3>(Here())) }
void JsonReader::Value(Vec4& value) { READ(value, Vector<4>(Here())) }
// Three Euler angles, or one number for all three.
void JsonReader::Value(Quat& value) { READ(value, Euler(Vector<3>(Here()))) }
void JsonReader::Value(Color& value) { READ(value, ColorOf(Here())) }
void JsonReader::Value(Curve& value) { READ(value, CurveOf(Here())) }
void JsonReader::Value(Gradient& value) { READ(value, GradientOf(Here())) }
// Goes past the checks for large and endless numbers; LayersOf has a bound of its own,
// Layers::All.
void JsonReader::Value(LayerMask& value) { READ_ANY(value, LayersOf(Here())) }

// The place in names is shifted by lowest: with lowest at -1, the name at place 2 gives the value
// 1. Places without a name are skipped here and left out of the message.
void JsonReader::Enumeration(std::int64_t& value, const std::string_view* names, int count, int lowest) {
  if (Here().is_string())
    for (int i = 0; i < count; ++i)
      if (!names[i].empty() && names[i] == Here().get_ref<const std::string&>()) {
        value = i + lowest;
        return;
      }
  std::vector<std::string_view> known(names, names + count);
  std::erase(known, std::string_view());
  Problem(fmt::format("one of these is expected: {}", fmt::join(known, ", ")));
}

void JsonReader::NamedNumber(std::int64_t& value, std::vector<std::string> (*names)()) {
  // A number is taken as it is, within the range of the int it ends up in.
  if (!Here().is_string()) return Whole(value, INT32_MIN, INT32_MAX);
  const std::vector<std::string> known = names();
  const auto& name = Here().get_ref<const std::string&>();
  const auto found = std::find(known.begin(), known.end(), name);
  if (found == known.end() || name.empty())
    return Problem(fmt::format("there is no {}{}", name, ButAlike(name, known)));
  value = found - known.begin();
}

// Null and an empty text clear the reference. Otherwise a path may name a component, an object or,
// with a leading @, a template. Whenever a problem is told, the target stays as it was.
void JsonReader::Reference(Ref<Object>& target, const Wanted& wanted) {
  if (Here().is_null() || Here() == "") {
    target = nullptr;
    return;
  }
  if (!Here().is_string()) return Problem("the name of an object is expected");
  const std::string path = Here().get<std::string>();
  const bool isTemplate = path.starts_with('@');
  // A component named outright comes first. If there is none or it doesn't fit, the whole path is
  // tried as an object's name.
  if (Component* component = ComponentAt(path); component && wanted.fits(*component)) {
    target = component;
    return;
  }
  SceneObject* object = isTemplate ? Assets::Template(path.substr(1)) : ObjectAt(path);
  if (!object)
    return Problem(isTemplate ? Assets::WhyNone("template", path.substr(1))
                              : fmt::format("there is no object {}{}", path, ButAlike(path, ObjectNames())));
  // An object was named, so the part that fits the field is picked from it.
  Object* part = wanted.pick(*object);
  if (part) {
    // For a field that takes any component, a bare object name may leave the choice open, so the
    // message shows how to name one, such as "Door/Hinge".
    target = part;
  } else if (wanted.type == std::string_view("Component") && !object->Components().empty()) {
    Problem(
        fmt::format("which component of {0}? {0}/{1}, for instance", path, object->Components().back()->Type().name));
  } else {
    Problem(fmt::format("{} has no {}", path, wanted.type));
  }
}

Component* JsonReader::ComponentAt(const std::string& path) {
  // The last slash counts, since the object's own path may hold some: "House/Door/Hinge" is the
  // component Hinge of "House/Door".
  const std::size_t slash = path.rfind('/');
  SceneObject* owner = slash == path.npos ? nullptr : ObjectAt(path.substr(0, slash));
  for (std::size_t i = 0; owner && i < owner->Components().size(); ++i)
    if (owner->Components()[i]->Type().name == std::string_view(path).substr(slash + 1))
      return owner->Components()[i].get();
  return nullptr;
}

// Finds nothing, so a plain object name that ends here is told as unknown; templates are looked up
// without it.
SceneObject* JsonReader::ObjectAt(const std::string&) { return nullptr; }

// Takes a path to a shared asset or the asset's record written in place. If neither gives an
// asset, the field keeps the one it had.
void JsonReader::AssetReference(std::shared_ptr<Asset>& asset, std::shared_ptr<Asset> (*load)(std::string_view),
                                const char* type) {
  if (Here().is_null() || Here() == "") {
    asset = nullptr;
  } else if (Here().is_string()) {
    const std::string path = Here().get<std::string>();
    if (auto found = load(path))
      asset = found;
    else
      Problem(Assets::WhyNone(type, path));
  } else if (Here().is_object()) {
    // The record is handed on as text, and problems found inside it are told under this field's
    // path.
    if (auto made = Assets::FromRecord(type, Here().dump(), [&](const std::string& problem) { Problem(problem); }))
      asset = made;
  } else {
    Problem(fmt::format("the path of a {} is expected", type));
  }
}

// Gives how many numbers stood there, or 0 if the value is no bare number and should be visited as
// a record.
int JsonReader::BareNumbers(float (&into)[2]) {
  const JsonValue& here = Here();
  const bool isList = here.is_array() && here.size() == 2 && here[0].is_number() && here[1].is_number();
  if (!isList && !here.is_number()) return 0;
  Vec2 numbers(into[0], into[1]);
  // Going through Value brings the usual checks and problems. A single number fills both parts, of
  // which the caller uses the first.
  Value(numbers);
  into[0] = numbers.x;
  into[1] = numbers.y;
  return isList ? 2 : 1;
}

bool JsonReader::BareColor(Color& into) {
  if (!Here().is_string() && !Here().is_array()) return false;
  Value(into);
  // True even when no colour could be read: the problem has been told, and visiting the value as a
  // record would tell a second one.
  return true;
}

// ---- Writing ---------------------------------------------------------------------------------------

namespace {
// Expects a number that isn't finite, as anything else would come out as an infinity.
JsonValue Text(double number) { return std::isnan(number) ? "nan" : number > 0 ? "inf" : "-inf"; }

JsonValue Written(float number) {  // as short as it can be read back from
  if (!std::isfinite(number)) return Text(number);
  // A float of 0.1 widened to double would be written as 0.10000000149011612. Its shortest text is
  // "0.1", and reading that as a double keeps it short.
  return std::stod(fmt::format("{}", number));
}

template <class Vector>
JsonValue Numbers(const Vector& vector, int size) {
  JsonValue list = JsonValue::array();
  for (int i = 0; i < size; ++i) list.push_back(Written(vector[i]));
  return list;
}
}  // namespace

// The stack points to values inside the tree. A new key or element may move its siblings, but the
// stack holds just the chain of parents, so its pointers stay valid.
bool JsonWriter::Enter(std::string_view name) {
  JsonValue& record = *at_.back();
  if (!record.is_object()) record = JsonValue::object();
  at_.push_back(&record[std::string(name)]);
  return true;
}
bool JsonWriter::EnterElement(std::size_t) {
  // The null is a placeholder for the value to come; it stays if nothing is written, as with an
  // empty reference.
  at_.back()->push_back(nullptr);
  at_.push_back(&at_.back()->back());
  return true;
}
// Set even if the list is empty, so that it is written as [] and not as null.
std::size_t JsonWriter::ListSize(std::size_t present) {
  *at_.back() = JsonValue::array();
  return present;
}
std::vector<std::string> JsonWriter::MapKeys(const std::vector<std::string>& present) {
  *at_.back() = JsonValue::object();
  return present;
}
void JsonWriter::Value(bool& value) { *at_.back() = value; }
void JsonWriter::Value(std::int64_t& value) { *at_.back() = value; }
void JsonWriter::Value(double& value) { *at_.back() = std::isfinite(value) ? JsonValue(value) : Text(value); }
void JsonWriter::Value(float& value) { *at_.back() = Written(value); }
void JsonWriter::Value(std::string& value) { *at_.back() = value; }
void JsonWriter::Value(Vec2& value) { *at_.back() = Numbers(value, 2); }
void JsonWriter::Value(Vec3& value) { *at_.back() = Numbers(value, 3); }
void JsonWriter::Value(Vec4& value) { *at_.back() = Numbers(value, 4); }
// Euler angles, in the form in which the reader expects them.
void JsonWriter::Value(Quat& value) { *at_.back() = Numbers(EulerAngles(value), 3); }
// Written as a list, which ColorOf reads back without gamma conversion.
void JsonWriter::Value(Color& value) { *at_.back() = Numbers(Vec4(value), 4); }
void JsonWriter::Value(Curve& value) {
  JsonValue keys = JsonValue::array();
  for (const Curve::Key& key : value.keys)
    keys.push_back(Numbers(Vec4(key.time, key.value, key.in, key.out), key.in == 0 && key.out == 0 ? 2 : 4));
  *at_.back() = std::move(keys);
}
void JsonWriter::Value(Gradient& value) {
  JsonValue colors = JsonValue::array(), alphas = JsonValue::array();
  for (const auto& key : value.colors)
    colors.push_back(JsonValue::array({Written(key.time), Numbers(Vec4(key.color), 3)}));
  for (const auto& key : value.alphas) alphas.push_back(JsonValue::array({Written(key.time), Written(key.alpha)}));
  *at_.back() = {{"colors", std::move(colors)}, {"alphas", std::move(alphas)}};
}
// The bits as one number, a form that LayersOf takes back.
void JsonWriter::Value(LayerMask& value) { *at_.back() = value.bits; }
void JsonWriter::Enumeration(std::int64_t& value, const std::string_view* names, int count, int lowest) {
  // Undoes the shift by lowest. A value outside the names or without one is written as its number.
  const std::int64_t index = value - lowest;
  if (index >= 0 && index < count && !names[index].empty())
    *at_.back() = names[index];
  else
    *at_.back() = value;
}
// A component is written by its owner's name; on reading, the wanted type picks the part. An empty
// reference leaves the null that Enter or EnterElement made.
void JsonWriter::Reference(Ref<Object>& target, const Wanted&) {
  const auto* component = dynamic_cast<const Component*>(target.get());
  const auto* object = component ? &component->Owner() : dynamic_cast<const SceneObject*>(target.get());
  if (object) *at_.back() = object->Name();
}
void JsonWriter::AssetReference(std::shared_ptr<Asset>& asset, std::shared_ptr<Asset> (*)(std::string_view),
                                const char*) {
  // A missing asset likewise stays null, which the reader takes as none.
  if (asset) *at_.back() = asset->path;
}

}  // namespace Engine
