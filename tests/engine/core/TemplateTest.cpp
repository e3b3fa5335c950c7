// Scene trees and assets as text.
#include <atomic>
#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/core/JsonFields.h"
#include "tests/engine/core/Gadget.h"

using namespace Engine;

namespace {

// A folder of packaged resources for each test.
class TemplateTest : public SceneTest {
 protected:
  void SetUp() override {
    SceneTest::SetUp();
    // The process id keeps test programs that run at the same time out of each other's folders.
    folder = std::filesystem::temp_directory_path() / ("doduva-templates-" + std::to_string(::getpid()));
    std::filesystem::create_directories(folder);
    Assets::SetRoot(folder.string());
  }
  void TearDown() override {
    // The scene goes first, while the root still points at the folder it was read from; the folder
    // is deleted last.
    SceneTest::TearDown();
    Assets::SetRoot(Assets::ShippedRoot());
    std::filesystem::remove_all(folder);
  }
  void Write(const std::string& path, std::string_view text) const {
    // Paths are given as assets name them, without the ending. One like "Paints/Red" needs its
    // parent folder made before the file can be opened.
    const auto file = folder / (path + ".json");
    std::filesystem::create_directories(file.parent_path());
    // The stream is a temporary, so the file is closed at the end of this statement and a load
    // right after it finds the whole text.
    std::ofstream(file) << text;
  }
  // The result is dereferenced at once, so this is only for texts that give a template. Tests of
  // texts that give none call TemplateFromText themselves and compare with nullptr.
  static SceneObject& Read(std::string_view text) { return *Assets::TemplateFromText(text, "Test"); }
  std::filesystem::path folder;
};

// The remark after "scale" is part of the raw string, so the reader has to accept comments within
// JSON.
constexpr std::string_view crate = R"({
    "name": "Crate", "layer": "IgnoreQueries", "position": [1, 2, 3], "rotation": [0, 90, 0], "scale": 2,  // a remark
    "Gadget": {
      "on": true, "count": 5, "small": 255, "size": "inf", "text": "Kiste", "offset": 4, "turn": [0, 90, 0], "color": "#ff000080",
      "curve": [[0, 1], [1, 2, 3], [2, 0, 4, 5]], "gradient": ["#fff", "#000"], "layers": ["Everything", "-Default"], "mood": "Angry",
      "spring": { "turns": 8 }, "springs": [7, { "turns": 9 }, {}], "flags": [true, false], "prices": { "bolt": 4 }, "limit": null,
      "target": "Lid", "lit": "Lamps/Left", "bulbs": ["Left", "Right"], "paint": "Paints/Red"
    },
    "children": [
      { "name": "Lid", "active": false, "Gadget": { "enabled": false, "target": "..", "paint": { "gloss": 0.25 }, "curve": "ease" } },
      { "name": "Lamps", "layer": "Default", "children": [{ "name": "Left", "Bulb": {} }, { "name": "Right", "Bulb": [{ "watts": 5 }, {}] }] }
    ] })";

TEST_F(TemplateTest, ReadsEveryKindOfField) {
  Write("Paints/Red", R"({ "color": "#ff0000", "gloss": 1 })");
  auto& object = Read(crate);
  EXPECT_EQ(Logged(), Texts{});
  // A template is no part of the running scene, so it is missing from the roots although it has no
  // parent.
  EXPECT_TRUE(object.IsTemplate() && World::Roots().empty());
  EXPECT_EQ(object.Name(), "Crate");
  Near({1, 2, 3}, object.LocalPosition());
  Near({2, 2, 2}, object.LocalScale());
  // A quarter turn about the y axis takes forward from z to x.
  Near({1, 0, 0}, object.Forward());
  EXPECT_EQ(object.Child("Lid")->Layer(), 2);  // its parent's
  EXPECT_EQ(object.Child("Lamps")->Layer(), 0);

  const auto& gadget = *object.Get<Gadget>();
  EXPECT_TRUE(gadget.on);
  EXPECT_EQ(gadget.count, 5);
  EXPECT_EQ(gadget.small, 255);
  EXPECT_EQ(gadget.size, Infinity);
  EXPECT_EQ(gadget.text, "Kiste");
  Near({4, 4, 4}, gadget.offset);
  Near({1, 0, 0}, gadget.turn * Forward);
  // The last two digits of "#ff000080" are the alpha: hexadecimal 80 is 128 of 255.
  EXPECT_TRUE(SameColor(gadget.color, {1, 0, 0, 128 / 255.0f}));
  ASSERT_EQ(gadget.curve.keys.size(), 3u);
  // With three numbers in a key the third serves as its out slope, here 3; with four it is the
  // fourth, here 5.
  EXPECT_FLOAT_EQ(gadget.curve.keys[1].out, 3);
  EXPECT_FLOAT_EQ(gadget.curve.keys[2].out, 5);
  EXPECT_TRUE(SameColor(gadget.gradient.At(0.5f), {0.5f, 0.5f, 0.5f}));
  // The list is worked through in order: "Everything" sets all bits, then "-Default" clears bit 0,
  // which leaves ~1u.
  EXPECT_EQ(gadget.layers.bits, ~1u);
  EXPECT_EQ(gadget.mood, Mood::Angry);
  EXPECT_EQ(gadget.spring.turns, 8);
  EXPECT_FLOAT_EQ(gadget.spring.strength, 1);
  ASSERT_EQ(gadget.springs.size(), 3u);
  // A bare number in place of an object fills strength, so 7 means the same as { "strength": 7 }.
  EXPECT_FLOAT_EQ(gadget.springs[0].strength, 7);
  EXPECT_FLOAT_EQ(gadget.springs[1].strength, 1);  // not what stood there before
  EXPECT_EQ(gadget.flags, (std::vector<bool>{true, false}));
  EXPECT_EQ(gadget.prices, (std::map<std::string, int>{{"bolt", 4}}));
  EXPECT_FALSE(gadget.limit);
  EXPECT_TRUE(gadget.target == object.Child("Lid"));
  // The text names only an object by its path; the field's type decides which component on it is
  // meant.
  EXPECT_TRUE(gadget.lit == object.AtPath("Lamps/Left")->Get<Bulb>());
  EXPECT_TRUE(gadget.bulbs[1] == object.AtPath("Lamps/Right")->Get<Bulb>());
  EXPECT_EQ(object.AtPath("Lamps/Right")->GetAll<Bulb>().size(), 2u);
  // Equal pointers: the field and a later Load share one asset rather than reading the file twice.
  EXPECT_EQ(gadget.paint, Assets::Load<Paint>("Paints/Red"));
  const auto& onLid = *object.Child("Lid")->Get<Gadget>();
  EXPECT_FALSE(onLid.IsEnabled());
  EXPECT_TRUE(onLid.target == &object);
  // This paint is written out in place instead of named by a path, so it belongs to no file.
  EXPECT_FLOAT_EQ(onLid.paint->gloss, 0.25f);
}

// Each row puts one faulty field in front of a good "text". The fault must be told with its full
// path, the faulty field must keep its default (count stays 2), and the field after it must still
// be read.
TEST_F(TemplateTest, TellsWhatIsWrongAndLoadsTheRest) {
  const struct {
    const char *fields, *problem;
  } cases[] = {
      {R"("count": "many")", "Gadget.count: a whole number from -2147483648 to 2147483647 is expected"},
      {R"("count": 3000000000)", "Gadget.count: the number is too large: 1000000 is the most"},
      {R"("count": 1.5)", "Gadget.count: a whole number from -2147483648 to 2147483647 is expected"},
      {R"("small": 256)", "Gadget.small: a whole number from 0 to 255 is expected"},
      {R"("size": -1e9)", "Gadget.size: the number is too large: 1000000 is the most"},
      {R"("offset": [1, 2])", "Gadget.offset: 3 numbers are expected"},
      {R"("color": "red")", "Gadget.color: a colour is expected: \"#ff8800\", \"#ff8800cc\" or [r, g, b, a]"},
      {R"("mood": "Sad")", "Gadget.mood: one of these is expected: Calm, Angry"},
      {R"("layers": "Floor")", "Gadget.layers: there is no layer Floor, but Default, IgnoreQueries"},
      {R"("springs": [{}, { "length": 2 }])", "Gadget.springs[1]: there is no field length, but strength, turns"},
      {R"("springs": 5)", "Gadget.springs: a list [ … ] is expected"},
      {R"("prices": { "nut": [] })", "Gadget.prices.nut: a whole number from -2147483648 to 2147483647 is expected"},
      {R"("target": "Nobody")", "Gadget.target: there is no object Nobody, but Top, A"},
      {R"("target": "@Props/None")", "Gadget.target: there is no template Props/None"},
      {R"("lit": ".")", "Gadget.lit: . has no ILit"},
      {R"("paint": "Paints/None")", "Gadget.paint: there is no Paint Paints/None"},
      {R"("paint": { "gloss": "high" })", "Gadget.paint: gloss: a number is expected"},
      {R"("paint": { "under": { "under": { "gloss": [] } } })",
       "Gadget.paint: under: under: gloss: a number is expected"},
      {R"("weight": 1)", "Gadget: there is no field weight, but lit, text, limit, paint, offset"},
      {R"("text": "kept", "text": "kept")", nullptr},
  };
  for (const auto& [fields, problem] : cases) {
    // In the format string doubled braces stand for single ones, and the lone {} takes the row's
    // fields.
    const auto& child =
        *Read(fmt::format(R"({{ "name": "Top", "children": [{{ "name": "A", "Gadget": {{ {}, "text": "kept" }} }}] }})",
                          fields))
             .Child("A");
    EXPECT_EQ(child.Get<Gadget>()->text, "kept") << fields;
    EXPECT_EQ(child.Get<Gadget>()->count, 2) << fields;
    const Texts lines = Logged();
    // Only the first line is compared, as a row may cause more than one: in the last row "text"
    // stands three times, twice from the row and once from the frame round it. A null problem
    // marks that row, whose message has no object path.
    ASSERT_FALSE(lines.empty()) << fields;
    EXPECT_EQ(lines[0],
              problem ? fmt::format("Test: Top/A, {}", problem) : "Test: line 1: \"text\" stands twice in one place");
  }

  // One text with six faults and one good component. They aren't told in the order of the text:
  // template and layer come first, and the unknown field last.
  Read(
      R"({ "Nonsense": {}, "colour": 1, "layer": "None", "Plain": 5, "children": {}, "template": "None", "Bulb": {} })");
  EXPECT_EQ(Logged(),
            (Texts{"Test: Test, template: there is no template None",
                   "Test: Test, layer: there is no layer None, but IgnoreQueries, Default",
                   "Test: Test, Nonsense: there is no such component, but Teller<0>, Teller<-10>, Gadget, Bulb",
                   "Test: Test, Plain: there is no such component, but Bulb, Gadget, Teller<0>, Teller<-10>",
                   "Test: Test, children: a list [ … ] is expected",
                   "Test: Test: there is no field colour, but children, layer, scale, position, rotation"}));
  // One bad number spoils the whole vector: the position stays at 0 and doesn't become (1, 0, 0).
  EXPECT_EQ(Read(R"({ "position": [1, "nan", 0], "scale": ["inf", 1, 1] })").LocalPosition(), Vec3(0));
  EXPECT_EQ(Logged(), (Texts{"Test: Test, position: finite numbers are expected",
                             "Test: Test, scale: finite numbers are expected"}));
  std::string deep;  // without end
  // Nested 20,000 deep, this would use up the stack of a reader that follows every level by
  // recursion. It has to end like the other broken texts, with nullptr and a single line in the
  // log.
  for (int i = 0; i < 20'000; ++i) deep += R"({ "children": [)";
  // The call to c_str() gives all items the type const char*, without which the braced list has no
  // common type. Failure messages show at most 99 characters, as the deep text is very long.
  for (const std::string text : {"", "{", R"({ "name": "A", "children": [ { "na)", "[1]", "{} {}", deep.c_str()}) {
    EXPECT_EQ(Assets::TemplateFromText(text, "Broken"), nullptr) << text.substr(0, 99);
    EXPECT_EQ(Logged().size(), 1u) << text.substr(0, 99);
  }
}

// Suggestions look past case and folder: "lamp" finds Props/Lamp. A doubled key is told with the
// line of its second place, here 3. In the last row ten single-byte characters stand before あ,
// hence column 11.
TEST_F(TemplateTest, SaysWhatWasMeant) {
  Write("Paints/Red", R"({ "gloss": 0.1 })");
  Write("Paints/Reds", R"({ "gloss": 0.1 })");
  Write("Rod", R"({ "Bulb": {} })");
  Write("Props/Lamp", R"({ "Bulb": {} })");
  const struct {
    const char *text, *problem;
  } cases[] = {
      {R"({ "Position": [1, 2, 3] })", "Test: Test, Position: it is written position"},
      {R"({ "template": "" })", "Test: Test, template: the path of a template is expected"},
      {R"({ "template": "lamp" })", "Test: Test, template: there is no template lamp, but Props/Lamp, Rod"},
      {R"({ "Gadget": { "paint": "red" } })", "Test: Test, Gadget.paint: there is no Paint red, but Paints/Red, Rod"},
      {"{ \"active\": true,\n  \"Bulb\": {},\n  \"active\": true }",
       "Test: line 3: \"active\" stands twice in one place"},
      {"{ \"name\": あ }",
       "Test: parse error at line 1, column 11: syntax error while parsing value - invalid literal; last read: "
       "'\"name\": あ'"},
  };
  for (const auto& [text, problem] : cases) {
    Assets::TemplateFromText(text, "Test");
    EXPECT_EQ(Logged(), Texts{problem}) << text;
  }
  Read(R"({ "Gadget": { "paint": "Props/Lamp" } })");  // told where it is asked for, too
  EXPECT_EQ(Logged(),
            (Texts{"Props/Lamp.json: this is no Paint", "Test: Test, Gadget.paint: Props/Lamp can't be read"}));
}

TEST_F(TemplateTest, SurvivesWhateverStandsInAText) {
  // The results are ignored: it is enough that a text cut off at every seventh character is read
  // without a crash.
  for (std::size_t length = 0; length < crate.size(); length += 7)
    Assets::TemplateFromText(crate.substr(0, length), "Cut off");
  JsonValue record = ParseJson(crate);
  const JsonValue others[] = {nullptr, true, -7, 1e300, "x", JsonValue::array(), {1, "a", {}}, {{"a", 1}}};
  int count = 0;
  // Spoils one place at a time, from the innermost parts outwards. A lambda can't name itself, so
  // it is handed to itself as next.
  const auto spoil = [&](JsonValue& value, const auto& next) -> void {
    // The parts come before the value that holds them, while it is still intact; once it is
    // overwritten below, references to its parts would dangle.
    if (value.is_structured())
      for (JsonValue& part : value) next(part, next);
    const JsonValue proper = value;
    for (const JsonValue& other : others) {
      value = other;
      // The whole record is written out and read again for each change, and whatever can still be
      // read is also instantiated, so that odd values reach the copying of objects, too.
      if (SceneObject* read = Assets::TemplateFromText(record.dump(), "Spoilt")) Instantiate(*read), ++count;
    }
    // Put back before the caller goes on, so that each text differs from the proper one in a
    // single place.
    value = proper;
  };
  spoil(record, spoil);
  // Guards against passing for the wrong reason: were nearly every spoilt text refused, hardly
  // anything would have been instantiated.
  EXPECT_GT(count, 500);
}

TEST_F(TemplateTest, PlacesTemplatesAndChangesThem) {
  // The text gives no name, so the object is called after its file, Lamp, and "target" means the
  // lamp itself. "Switch" isn't in this text and has to be found where the lamp is placed.
  Write("Props/Lamp",
        R"({ "layer": "IgnoreQueries", "Gadget": { "target": "Lamp", "count": 1, "text": "own", "lit": "Switch" },
    "children": [{ "name": "Bulb", "Bulb": { "watts": 20 }, "children": [{ "name": "Wire" }] }] })");
  // Fields next to "template" change the placed object itself, while the keys of "set" are paths
  // to its parts: "Bulb/Bulb" is the Bulb component on the child Bulb, "" the placed object, and
  // "Wire" is found without the path that leads to it.
  auto& street = Read(R"({ "name": "Street", "children": [
    { "name": "Switch", "Bulb": {} },
    { "template": "Props/Lamp" },
    { "name": "Tall", "template": "Props/Lamp", "scale": 3, "Gadget": { "count": 5 }, "children": [{ "name": "Top" }],
      "set": { "Bulb/Bulb": { "watts": 90 }, "Bulb": { "position": [0, 2, 0], "Gadget": { "target": "Switch" } },
               "": { "Plain": {} }, "Wire": { "active": false }, "Glass": {} } } ] })");
  EXPECT_EQ(Logged(),
            (Texts{"Test: Street/Tall, Plain: there is no such component, but Bulb, Gadget, Teller<0>, Teller<-10>",
                   "Test: Street/Tall, set: there is no Glass, but Bulb, Tall, Wire"}));
  auto &lamp = *street.Child("Lamp"), &tall = *street.Child("Tall");
  EXPECT_TRUE(lamp.Get<Gadget>()->target == &lamp);
  EXPECT_TRUE(lamp.Get<Gadget>()->lit == street.Child("Switch")->Get<Bulb>());  // from the text round it
  EXPECT_EQ(lamp.Child("Bulb")->Layer(), 2);
  const auto& gadget = *tall.Get<Gadget>();
  EXPECT_TRUE(gadget.target == &tall);  // by the name that it has in its own text
  // Fields are changed one by one: count comes from the street, while text is still the lamp's
  // own.
  EXPECT_EQ(gadget.count, 5);
  EXPECT_EQ(gadget.text, "own");
  // The template's Bulb and the added Top: children in the placing text are added to those of the
  // template.
  EXPECT_EQ(tall.Children().size(), 2u);
  EXPECT_FLOAT_EQ(tall.Child("Bulb")->Get<Bulb>()->watts, 90);
  Near({0, 2, 0}, tall.Child("Bulb")->LocalPosition());
  // A name within "set" is looked up in the text that holds the "set", where Switch is a neighbour
  // of the lamp.
  EXPECT_TRUE(tall.Child("Bulb")->Get<Gadget>()->target == street.Child("Switch"));
  EXPECT_FALSE(tall.AtPath("Bulb/Wire")->IsActive());

  Write("Props/Shade", R"({ "Gadget": { "text": "shaded", "target": "Cloth" }, "set": { "Bulb/Bulb": { "watts": 5 } },
    "children": [{ "name": "Cloth" }] })");
  // Several templates are laid over each other in order. The shade has no Bulb of its own, so its
  // "set" works on the one the lamp brought. It replaces text and target, and count stays 1 from
  // the lamp.
  const auto& shaded = *Read(R"({ "children": [
    { "name": "Dim", "template": ["Props/Lamp", "Props/Shade"], "Gadget": { "lit": "Bulb" } } ] })")
                            .Child("Dim");
  EXPECT_EQ(shaded.Get<Gadget>()->text, "shaded");
  EXPECT_EQ(shaded.Get<Gadget>()->count, 1);
  EXPECT_TRUE(shaded.Get<Gadget>()->target == shaded.Child("Cloth"));
  EXPECT_FLOAT_EQ(shaded.Child("Bulb")->Get<Bulb>()->watts, 5);

  // A template whose top object is itself a placed template takes its name from its own file, not
  // from the inner one.
  Write("Props/TallLamp", R"({ "template": "Props/Lamp", "scale": 2 })");
  EXPECT_EQ(Read(R"({ "children": [{ "template": "Props/TallLamp" }] })").Children()[0]->Name(), "TallLamp");
  // Drops the lines logged so far, so that the next check sees only its own.
  Logged();

  // Loaded by itself, the lamp has nothing round it in which "Switch" could be found, so the open
  // name is told now.
  const Ref<SceneObject> alone = Assets::Template("Props/Lamp");
  EXPECT_EQ(Logged(), Texts{"Props/Lamp.json: Lamp, Gadget.lit: there is no object Switch, but Wire, Bulb, Lamp"});
  EXPECT_EQ(alone.get(), Assets::Template("Props/Lamp"));
  EXPECT_EQ(Instantiate(*alone).Name(), "Lamp(Clone)");
  EXPECT_EQ(alone->InChildren<Bulb>()->watts, 20);  // readable as it is
  // A loaded template is shared, and DestroyNow leaves it standing: the reference is still set
  // afterwards.
  DestroyNow(alone.get());
  EXPECT_TRUE(alone);
}

// Here "Head" is both the name given to the placed doll and that of its child. The doll's own text
// knows only the child by it, so the target must be the child and not the doll.
TEST_F(TemplateTest, MayBePlacedUnderTheNameOfOneOfItsParts) {
  Write("Props/Doll", R"({ "Gadget": { "target": "Head" }, "children": [{ "name": "Head" }] })");
  const SceneObject& doll = *Read(R"({ "children": [{ "name": "Head", "template": "Props/Doll" }] })").Child("Head");
  EXPECT_TRUE(doll.Get<Gadget>()->target == doll.Child("Head"));
}

// Placing is what may not go in circles: A holds B, which would hold A again, so the inner A is
// left out, told of once, and the outer one still loads.
TEST_F(TemplateTest, CyclesAreToldOfAndBroken) {
  Write("A", R"({ "children": [{ "template": "B" }] })");
  Write("B", R"({ "children": [{ "name": "Back", "template": "A" }] })");
  EXPECT_NE(Assets::Template("A"), nullptr);
  EXPECT_EQ(Logged(), Texts{"B.json: B/Back, template: \"A\" would contain itself"});

  Write("C", R"({ "Gadget": { "target": "@D" } })");  // referring to each other is fine
  Write("D", R"({ "Gadget": { "target": "@C" } })");
  // "@" only refers to a template and doesn't copy it, so C and D can point at each other. Loading
  // either must find the same objects as loading the other.
  EXPECT_TRUE(Assets::Template("C")->Get<Gadget>()->target == Assets::Template("D"));
  EXPECT_TRUE(Assets::Template("D")->Get<Gadget>()->target == Assets::Template("C"));

  Write("E", R"({ "base": "F" })");
  Write("F", R"({ "base": "E", "gloss": 3 })");
  // E takes gloss from its base F; only the way back from F to E is cut.
  EXPECT_FLOAT_EQ(Assets::Load<Paint>("E")->gloss, 3);
  EXPECT_EQ(Logged(), Texts{"E.json: base: E would contain itself"});
}

// Each level places the one below ten times. T4 comes to 10 + 100 + 1,000 + 10,000 = 11,110
// templates and stays below the limit of 20,000. T9 would come to more than a billion, so it has
// to be refused before it is built.
TEST_F(TemplateTest, TooManyAreRefused) {
  Write("T0", "{}");
  for (int i = 1; i <= 9; ++i) {
    std::string ten;
    for (int j = 0; j < 10; ++j) ten += fmt::format(R"({}{{ "template": "T{}" }})", j ? ", " : "", i - 1);
    Write(fmt::format("T{}", i), fmt::format(R"({{ "children": [ {} ] }})", ten));
  }
  EXPECT_NE(Assets::Template("T4"), nullptr);
  EXPECT_EQ(Logged(), Texts{});
  EXPECT_EQ(Assets::Template("T9"), nullptr);
  EXPECT_EQ(Logged(), Texts{"T9.json: it places more than 20000 templates"});
}

TEST_F(TemplateTest, AssetsAreReadOnceAndLetGo) {
  Write("Paints/Red", R"({ "name": "Rouge", "color": "#f00", "gloss": 0.1 })");
  Write("Paints/Dark/Wine", R"({ "base": "Paints/Red", "gloss": 0.7, "under": "Paints/Red", "shine": 1 })");
  // Asking for an asset that isn't there is a fair question and says nothing; only a field that
  // names a missing one is told of, as further below.
  EXPECT_EQ(Assets::Load<Paint>("Paints/None"), nullptr);
  EXPECT_EQ(Logged(), Texts{});
  auto wine = Assets::Load<Paint>("Paints/Dark/Wine");
  EXPECT_EQ(Logged(), Texts{"Paints/Dark/Wine.json: there is no field shine, but base, name, under, gloss, color"});
  Read(R"({ "Gadget": { "paint": "Paints/Rad" } })");
  EXPECT_EQ(Logged(), Texts{"Test: Test, Gadget.paint: there is no Paint Paints/Rad, but Paints/Red"});
  // What the file leaves out comes from its base: name and color are those of Red, gloss is its
  // own.
  EXPECT_EQ(wine->name, "Rouge");
  EXPECT_EQ(wine->path, "Paints/Dark/Wine");
  EXPECT_FLOAT_EQ(wine->gloss, 0.7f);
  EXPECT_TRUE(SameColor(wine->color, {1, 0, 0}));
  EXPECT_EQ(wine->under, Assets::Load<Paint>("Paints/Red"));

  Assets::Put("Paints/Made", std::make_shared<Paint>());
  auto all = Assets::LoadAll<Paint>("Paints");
  // Assets that were put in by code are listed with those from files, in the order of their paths:
  // Dark/Wine, Made, Red.
  ASSERT_EQ(all.size(), 3u);
  EXPECT_EQ(all[0], wine);
  EXPECT_EQ(all[1]->name, "Made");
  // These pointers, and wine below, would keep the assets in use, and nothing could be released.
  all.clear();

  wine.reset();
  // Watches the paint without keeping it, so that its end can be seen.
  const std::weak_ptr<Paint> weak = Assets::Load<Paint>("Paints/Red");
  Write("Lamp", R"({ "Gadget": { "paint": "Paints/Red", "target": "." } })");
  Write("Street", R"({ "Gadget": { "target": "@Lamp" } })");
  Ref<SceneObject> street = Assets::Template("Street");
  Assets::ReleaseUnused();
  EXPECT_FALSE(weak.expired());  // kept by the lamp, that by the street, and that here
  street = nullptr;
  Assets::ReleaseUnused(1);
  EXPECT_FALSE(weak.expired());  // it may be needed again soon
  Assets::ReleaseUnused();
  EXPECT_TRUE(weak.expired());
  // Nobody holds it any more, but it was put in by code and has no file to be read from again, so
  // it has to outlast the release.
  EXPECT_NE(Assets::Load<Paint>("Paints/Made"), nullptr);
}

// Takes its time, and may need another that does so, too.
struct Cake : Asset {
  int layers = 1;
  std::shared_ptr<Cake> below;
  FIELDS(layers, below)
  std::atomic<int> height = 0;
  // The fields come first, since they tell which cake lies below. That one may still be at work,
  // so it is awaited before its height is taken.
  void Read(std::string_view bytes) override {
    Asset::Read(bytes);
    if (below) Assets::Await(*below);
    // The height below is copied when the lambda is made, after the wait. Without the wait it
    // could still be 0, and Large would come to 3 instead of 5.
    Assets::Beside([this, under = below ? below->height.load() : 0] {
      // Long enough that a Load which didn't wait for this work would hand out a height of 0.
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
      if (layers < 0) throw std::runtime_error("it fell in");
      height = under + layers;
    });
  }
};
ASSET(Cake);

TEST_F(TemplateTest, WorkBesideIsDoneWhenAnAssetIsHandedOut) {
  Write("Small", R"({ "layers": 2 })");
  Write("Large", R"({ "layers": 3, "below": "Small" })");
  Write("Bad", R"({ "layers": -1 })");
  EXPECT_EQ(Assets::Load<Cake>("Large")->height, 5);
  // Work that throws doesn't cost the asset: it is handed out all the same, and the exception's
  // text goes to the log under the file's name.
  ASSERT_TRUE(Assets::Load<Cake>("Bad"));
  EXPECT_EQ(Logged(), Texts{"Bad.json: it fell in"});
}

// Writes a gadget, reads it into a fresh one and writes that again. Comparing the two texts covers
// the fields without a comparison for each type.
TEST_F(TemplateTest, WritesWhatItReads) {
  Gadget gadget;
  gadget.size = 0.1f;
  gadget.springs = {{0.3f}};
  gadget.curve = Curve::Linear(0, 0, 1, 2);
  gadget.gradient = Gradient::Of({1, 0, 0}, {0, 0, 1, 0.5f});
  gadget.mood = Mood::Angry;
  gadget.limit.reset();
  JsonWriter writer;
  gadget.VisitFields(writer);
  // A float is written with as few digits as it needs, not as the longer number it becomes when
  // widened to double.
  EXPECT_EQ(writer.Record()["size"].dump(), "0.1");
  EXPECT_EQ(writer.Record()["mood"], "Angry");
  Gadget read;
  Texts problems;
  JsonReader reader(writer.Record(), [&](const std::string& field, const std::string& problem) {
    problems.push_back(field + ": " + problem);
  });
  read.VisitFields(reader);
  // Has to come after VisitFields, as only then is it known which entries no field has asked for.
  reader.TellUnknown();
  EXPECT_EQ(problems, Texts{});
  JsonWriter again;
  read.VisitFields(again);
  EXPECT_EQ(writer.Record().dump(), again.Record().dump());
}

}  // namespace
