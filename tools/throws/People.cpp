/*
 * Writes the text of a level with people in a given posture, at places and turns drawn from a
 * random stream. MakeLevel draws the common place and turn first, then lets Person add one JSON
 * object for each person, with a fragment that says what they do. The caller's stream moves on
 * with each draw, so one more or one less here also changes what the caller draws afterwards.
 */
#include "tools/throws/People.h"

#include <iterator>

using namespace Engine;

namespace {

constexpr const char* People[] = {"Man",    "Woman",  "Granny", "Chef",   "Jogger",      "Student",      "Punk",
                                  "Waiter", "Boy",    "Girl",   "Doctor", "WinterWoman", "Policeman",    "OfficeMan",
                                  "King",   "Robber", "Hippie", "Dancer", "Cowboy",      "Businesswoman"};

// These fragments go into a person's object as they are, after a comma and before the closing
// brace, so they need whole "key": value pairs with no comma at either end.
constexpr const char* Idle = R"("RagdollWalker": { "gait": "Idle" })";
constexpr const char* Approaches = R"("RagdollWalker": { "stopDistance": 2.5 })";
constexpr const char* Cowers = R"("RagdollWalker": { "stopDistance": 99, "arrivalPoseIndex": 12 })";
constexpr const char* Sleeps = R"("RagdollWalker": { "gait": "Idle", "locomotionSet": "People/Locomotion/Asleep" })";
// The walker is off, so that this one clip holds the pose. Only the spine moves, from 22 to 26 at
// 1.5 s of 3; the other bones named here have one fixed turn each.
constexpr const char* IsCurled = R"("RagdollWalker": { "enabled": false, "locomotionSet": null },
      "set": { "Target": { "Animator": { "controller": { "states": [
        { "name": "Curled", "clip": { "length": 3, "base": "Clips/Breathe", "bones": {
          "Spine": [[0, 0,0,22], [1.5, 0,0,26]], "Ribcage": [0, 0, 20], "Neck": [0, 0, -6], "Head": [0, 0, -34],
          "Left_Upper_Arm": [-20, 30, 60], "Left_Lower_Arm": [0, 0, 70],
          "Right_Upper_Arm": [20, -30, 70], "Right_Lower_Arm": [0, 0, 145],
          "Left_Upper_Leg": [0, 0, 105], "Left_Lower_Leg": [0, 0, 118],
          "Right_Upper_Leg": [0, 0, 95], "Right_Lower_Leg": [0, 0, 110] } } } ] } } } })";

std::string Person(RandomStream& chance, Vec3 position, Vec3 turn, const char* does) {
  // Positions are rounded to centimetres and turns to whole degrees.
  return fmt::format(
      "    {{ \"template\": \"People/{}\", \"position\": [{:.2f}, {:.2f}, {:.2f}], \"rotation\": [{:.0f}, {:.0f}, "
      "{:.0f}], {} }}",
      People[chance.Below(std::size(People))], position.x, position.y, position.z, turn.x, turn.y, turn.z, does);
}

}  // namespace

std::string MakeLevel(Posture posture, RandomStream& chance) {
  constexpr float Lying = 0.16f;  // m of a back above the floor
  const Vec3 place{chance.Range(-0.6f, 0.6f), 0, chance.Range(-5.0f, -3.0f)}, toUs{0, chance.Range(150.0f, 210.0f), 0};
  std::string people;
  switch (posture) {
    case Posture::Stand:
      people = Person(chance, place, toUs, Idle);
      break;
    case Posture::Walk:
      // Starts 2 m further along z than the others, between -3 and -1.
      people = Person(chance, place + Vec3(0, 0, 2), toUs, Approaches);
      break;
    case Posture::Cower:
      people = Person(chance, place, toUs, Cowers);
      break;
    case Posture::Lie:
      // Tipped about x to lie, while Curl tips about z; the free turn about y lets the body point
      // anywhere.
      people = Person(chance, place + Vec3(0, Lying, 0), {-90, chance.Range(0.0f, 360.0f), 0}, Sleeps);
      break;
    case Posture::Curl:
      people = Person(chance, place + Vec3(0, Lying, 0), {0, chance.Range(0.0f, 360.0f), -90}, IsCurled);
      break;
    default: {
      const int count = chance.Between(2, 5);
      // Drawn once, so that a group walks or stands together.
      const char* does = chance.Value() < 0.3f ? Approaches : Idle;
      for (int i = 0; i < count; ++i) {
        // Centred on the place, 0.6 m apart: three people stand at -0.6, 0 and 0.6, two at -0.3
        // and 0.3.
        const Vec3 beside{(static_cast<float>(i) - static_cast<float>(count - 1) * 0.5f) * 0.6f, 0,
                          chance.Range(-0.25f, 0.25f)};
        people += (i > 0 ? ",\n" : "") + Person(chance, place + beside, toUs, does);
      }
    }
  }
  // Somebody out of the picture keeps the level from ending.
  return "{\n  \"name\": \"Throw\", \"template\": \"Levels/Dev/Game\",\n  \"children\": [\n"
         "    { \"name\": \"Far\", \"template\": \"People/Woman\", \"position\": [30, 0, 8], \"RagdollWalker\": { "
         "\"gait\": \"Idle\" } },\n" +
         people + "\n  ]\n}\n";
}
