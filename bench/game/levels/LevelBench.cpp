// The game's own work for a frame of every level, as a share of a frame of 1/60 s: physics, people, ropes, animation,
// canvas, particles and sound; everything but the drawing. Each level is cleared by its script of touches while the
// frames between its first touch and its clear are timed. The busiest level may take a quarter of the frame at the
// median, and no frame of any level longer than it lasts. What counts is the time that the game's thread has run, so
// that a busy machine gives the same figures.
#include <algorithm>
#include <cstdlib>
#include <ctime>
#include <fstream>
#include <sstream>

#include <benchmark/benchmark.h>

#include "engine/app/TouchScript.h"
#include "engine/base/Random.h"
#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "engine/core/World.h"
#include "engine/picture/Graphics.h"
#include "engine/sound/Sound.h"
#include "game/animals/ranch/RanchStampede.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/flow/LevelRun.h"
#include "game/gimmicks/hiding/AlarmArtwork.h"
#include "game/gimmicks/power/PowerLineZapDrop.h"
#include "game/gimmicks/supermarket/CartPanicRampage.h"
#include "game/gimmicks/towers/RopeBridgeReactor.h"
#include "game/gimmicks/towers/ScaffoldCollapse.h"
#include "game/gimmicks/traffic/TrafficSignal.h"
#include "game/gimmicks/traffic/TrafficSpawner.h"
#include "game/gimmicks/water/tanks/WaterTankTopple.h"
#include "game/levels/Level.h"
#include "game/levels/LevelTable.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/things/explosive/BindExplosive.h"
#include "game/throw/BolaLauncher.h"

namespace Doduva {
namespace {

[[maybe_unused]] const int withoutSpeakers = setenv("ALSOFT_DRIVERS", "null", 0);

double SecondsRun() {
  std::timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

constexpr float FrameSeconds = 1.0f / 60;
constexpr float LongestPlay = 25;  // s
constexpr float SecondsAfterClear = 1;

struct Cost {
  std::string level;
  double start = 0;                  // s until its first frame is there, with nothing loaded before
  float timedFrom = 0;               // s of the run
  std::vector<double> shares;        // of a frame, one for each frame from then on
  std::vector<std::size_t> blasts;   // those of them in which something blew up
  int drawCalls = 0, triangles = 0;  // the most of any picture
  bool isCleared = false;

  double At(double part) const {
    std::vector<double> sorted = shares;
    std::ranges::sort(sorted);
    return sorted.empty() ? 0 : sorted[static_cast<std::size_t>(part * static_cast<double>(sorted.size() - 1))];
  }
  float BusiestAt() const {  // s of the run
    return timedFrom + static_cast<float>(std::ranges::max_element(shares) - shares.begin()) * FrameSeconds;
  }
};

std::string TouchesFor(const std::string& level) {
  std::ifstream file(Assets::ShippedRoot() + "/../tests/levels/" + level + ".txt");
  std::stringstream text;
  text << file.rdbuf();
  return text.str();
}

int CountExploded() {
  int count = 0;
  for (const SceneObject* root : World::Roots())
    for (const auto* barrel : root->AllInChildren<Bola::BindExplosive>()) count += barrel->HasExploded();
  return count;
}

struct Play {
  std::string path, touches;
  float from = 0, longest = LongestPlay;                 // s
  std::shared_ptr<Bola::BolaElementDefinition> element;  // that every throw carries
  void (*event)() = nullptr;                             // what happens then, besides the touches
};

Cost RunOnce(const Play& play) {
  World::Reset();
  Assets::Clear();
  Random::Seed(1);
  Random::SetClockSeed(1);
  Cost cost{play.path.substr(play.path.rfind('/') + 1)};
  const std::string touches = play.touches.empty() ? TouchesFor(cost.level) : play.touches;
  cost.timedFrom = std::max(std::strtof(touches.c_str(), nullptr), play.from);
  TouchScript script(touches);
  const double begin = SecondsRun();
  LevelRun::PlayLevel(play.path);
  float clearedAt = Infinity, time = 0;
  Level::StateChanged->Add([&](Level&, Level::State state) {
    if (state == Level::State::Completed) clearedAt = std::min(clearedAt, time);
  });
  int exploded = 0;
  auto* happens = play.event;
  for (int frame = 0; time < std::min(play.longest, clearedAt + SecondsAfterClear);
       time = static_cast<float>(++frame) * FrameSeconds) {
    if (play.element) Bola::BolaLauncher::SetForcedShotElement(play.element);
    script.Feed(time);
    if (happens && time >= play.from) std::exchange(happens, nullptr)();
    const double start = SecondsRun();
    World::Frame(FrameSeconds);
    const double end = SecondsRun();
    if (frame == 0) cost.start = end - begin;
    if (time >= cost.timedFrom) {
      if (const int now = CountExploded(); now != std::exchange(exploded, now))
        cost.blasts.push_back(cost.shares.size());
      cost.shares.push_back((end - start) / FrameSeconds);
    }
    if (frame % 30 != 0) continue;
    Graphics::DrawFrame();
    cost.drawCalls = std::max(cost.drawCalls, Graphics::LastFrame().drawCalls);
    cost.triangles = std::max(cost.triangles, Graphics::LastFrame().triangles);
  }
  cost.isCleared = clearedAt < Infinity;
  return cost;
}

// The same run again and again: what else the machine does disturbs single frames, but not the same ones each time.
Cost Run(const Play& play) {
  constexpr int runs = 3;
  Cost cost = RunOnce(play);
  for (int i = 1; i < runs; ++i) {
    const Cost again = RunOnce(play);
    cost.start = std::min(cost.start, again.start);
    for (std::size_t frame = 0; frame < std::min(cost.shares.size(), again.shares.size()); ++frame)
      cost.shares[frame] = std::min(cost.shares[frame], again.shares[frame]);
  }
  return cost;
}

void OpenScreen() {
  Log::SetQuiet(true);
  Graphics::SetScreenSize(270, 480);
  Graphics::Open(true);
  Sound::HasDevice();  // as the game has opened it before its first level
}

// Those over the budget stand in the label.
void EveryLevel(benchmark::State& state) {
  OpenScreen();
  const auto table = Assets::Load<LevelTable>("LevelTables/LT_cpi");
  double median = 0, worst = 0;
  std::string tooLong;
  for (auto _ : state) {
    fmt::print("{:27}{:>8} {:>7} {:>7} {:>8} {:>8} {:>7} {:>10}\n", "share of a frame", "start", "median", "95 %",
               "busiest", "at", "draws", "triangles");
    for (const auto& level : table->levelMetaDataList) {
      const Cost cost = Run({.path = level.loadPath});
      fmt::print("{:27}{:6.2f} s {:6.1f}% {:6.1f}% {:7.1f}% {:6.2f} s {:7} {:10}{}\n", cost.level, cost.start,
                 cost.At(0.5) * 100, cost.At(0.95) * 100, cost.At(1) * 100, cost.BusiestAt(), cost.drawCalls,
                 cost.triangles, cost.isCleared ? "" : "  isn't cleared");
      median = std::max(median, cost.At(0.5));
      worst = std::max(worst, cost.At(1));
      if (cost.At(1) > 1) tooLong += " " + cost.level;
    }
  }
  World::Reset();
  Graphics::Close();
  state.SetLabel(tooLong.empty() ? "every frame within its time" : "over a frame:" + tooLong);
  state.counters["median_share"] = median;
  state.counters["worst_share"] = worst;
}
BENCHMARK(EveryLevel)->Iterations(1)->Unit(benchmark::kSecond);

void Report(benchmark::State& state, const Cost& cost) {
  World::Reset();
  Graphics::Close();
  state.counters["median_share"] = cost.At(0.5);
  state.counters["worst_share"] = cost.At(1);
  state.counters["draw_calls"] = cost.drawCalls;
}

// Ten people on dry grass that burns from end to end: the median within a quarter of a frame, none longer than a whole
// one.
void CrowdOnFire(benchmark::State& state) {
  constexpr float lit = 0.4f, out = 9;  // s
  OpenScreen();
  Cost cost;
  for (auto _ : state) cost = Run({.path = "Levels/Dev/GrassCrowd", .from = lit, .longest = out});
  Report(state, cost);
}
BENCHMARK(CrowdOnFire)->Iterations(1)->Unit(benchmark::kSecond);

// Ten people and thirty things that a torrent takes along, or the water of a tower. The same limits.
void CrowdInTheFlood(benchmark::State& state, const char* level) {
  OpenScreen();
  Cost cost;
  for (auto _ : state)
    cost = Run({.path = level, .from = 0.05f, .longest = 8, .event = [] {
                  if (auto* tower = FindFirst<WaterTankTopple>()) tower->Tip();
                }});
  Report(state, cost);
}
BENCHMARK_CAPTURE(CrowdInTheFlood, Torrent, "Levels/Dev/Torrent")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(CrowdInTheFlood, WaterTower, "Levels/Dev/Flood")->Iterations(1)->Unit(benchmark::kSecond);

// Sparks climb a pole and run along its wire, and the linemen fall. The same limits.
void StruckPowerPole(benchmark::State& state) {
  constexpr auto lowAtTheFirst = "0.6 press 0.1 0.22\n0.7 drag 0.2 0.22\n0.8 release 0.32 0.22\n";
  OpenScreen();
  Cost cost;
  for (auto _ : state)
    cost = Run({.path = "Levels/Dev/PowerLine",
                .touches = lowAtTheFirst,
                .longest = 8,
                .element = Assets::Load<Bola::BolaElementDefinition>("Elements/Electric")});
  const auto* drop = FindFirst<PowerLineZapDrop>();
  if (!drop || drop->DroppedCount() < 3) state.SkipWithError("the linemen held on");
  Report(state, cost);
}
BENCHMARK(StruckPowerPole)->Iterations(1)->Unit(benchmark::kSecond);

// Eight cars and eleven people in their way, every third of them just shocked. The same limits.
void StreetAtGreen(benchmark::State& state) {
  constexpr float green = 0.5f, red = 11;  // s
  OpenScreen();
  Cost cost;
  for (auto _ : state)
    cost = Run({.path = "Levels/Dev/Crossing", .from = green, .longest = red, .event = [] {
                  const auto electric = Assets::Load<Bola::BolaElementDefinition>("Elements/Electric");
                  FindFirst<TrafficSignal>()->Energize(electric);
                  std::vector<Bola::RagdollBindable*> people;
                  FindAll(people);
                  for (std::size_t i = 0; i < people.size(); i += 3)
                    Bola::ElementReactionApplier::EnsureZapCollapse(people[i], electric, people[i]->Owner().Position(),
                                                                    Bola::ElementReactionApplier::ClaimFieldEventId());
                }});
  const auto* traffic = FindFirst<TrafficSpawner>();
  if (!traffic || traffic->SpawnedCount() < 8) state.SkipWithError("fewer than eight cars came");
  Report(state, cost);
}
BENCHMARK(StreetAtGreen)->Iterations(1)->Unit(benchmark::kSecond);

// One throw of an element, across everybody in a level. The same limits.
void OneThrow(benchmark::State& state, const char* level, const char* touches, const char* element,
              const char* otherwise) {
  OpenScreen();
  Cost cost;
  for (auto _ : state)
    cost = Run({.path = level,
                .touches = touches,
                .longest = 8,
                .element = Assets::Load<Bola::BolaElementDefinition>(element)});
  if (!cost.isCleared) state.SkipWithError(otherwise);
  Report(state, cost);
}

// Seven people whom one throw binds: whirled as one bundle, or frozen together.
void SevenInOneBundle(benchmark::State& state, const char* element) {
  OneThrow(state, "Levels/Dev/Seven", "0.5 press 0.05 0.38\n0.65 drag 0.95 0.38\n0.8 release 0.95 0.38\n", element,
           "the throw didn't bind all seven");
}
BENCHMARK_CAPTURE(SevenInOneBundle, Whirled, "Elements/Wind")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(SevenInOneBundle, Frozen, "Elements/Ice")->Iterations(1)->Unit(benchmark::kSecond);

// A giant swallows a bundle of three, burning or under current, and feels it.
void GiantsDinner(benchmark::State& state, const char* element) {
  OneThrow(state, "Levels/Dev/EatManBundle", "0.5 press 0.25 0.28\n0.65 drag 0.75 0.28\n0.8 release 0.75 0.28\n",
           element, "he didn't get all three");
}
BENCHMARK_CAPTURE(GiantsDinner, Burning, "Elements/Fire")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(GiantsDinner, UnderCurrent, "Elements/Electric")->Iterations(1)->Unit(benchmark::kSecond);

// Seven people whom seventy birds carry off at once. The same limits.
void SeventyBirds(benchmark::State& state) {
  constexpr float bound = 0.5f, gone = 8;  // s
  OpenScreen();
  Cost cost;
  for (auto _ : state)
    cost = Run({.path = "Levels/Dev/GullCrowd", .from = bound, .longest = gone, .event = [] {
                  std::vector<Bola::RagdollBindable*> people;
                  FindAll(people);
                  for (Bola::RagdollBindable* person : people)
                    if (person->Owner().Name() != "Witness") person->MarkBoundExternally();
                }});
  Report(state, cost);
}
BENCHMARK(SeventyBirds)->Iterations(1)->Unit(benchmark::kSecond);

// Three horses through ten people, a fence and hay bales. The same limits.
void Stampede(benchmark::State& state) {
  constexpr float frightened = 0.5f, over = 6;  // s
  OpenScreen();
  Cost cost;
  int met = 0;
  for (auto _ : state) {
    cost = Run({.path = "Levels/Dev/RanchCrowd", .from = frightened, .longest = over, .event = [] {
                  FindFirst<HorseRunner>()->OnFireSpook(Zero);
                }});
    std::vector<RanchStampede*> horses;
    FindAll(horses, Search::IncludeInactive);
    for (const RanchStampede* horse : horses) met += horse->KnockedCount();
  }
  if (met < 8) state.SkipWithError("the horses met too few people");
  Report(state, cost);
}
BENCHMARK(Stampede)->Iterations(1)->Unit(benchmark::kSecond);

// One shopper is bound, and seven run riot with their full carts. The same limits.
void SupermarketPanic(benchmark::State& state) {
  const auto bindOne = [] { FindFirst<Bola::RagdollBindable>()->MarkBoundExternally(); };
  const Play play{.path = "Levels/Dev/SupermarketRush", .from = 1, .longest = 8, .event = bindOne};
  OpenScreen();
  Cost cost;
  for (auto _ : state) cost = Run(play);
  if (FindFirst<CartPanicRampage>()->RunnerCount() != 7) state.SkipWithError("somebody kept his head");
  Report(state, cost);
}
BENCHMARK(SupermarketPanic)->Iterations(1)->Unit(benchmark::kSecond);

// Forty parts of scaffolds and a bridge that come down at once, with five people each. The same limits.
void CrowdOnScaffolds(benchmark::State& state) {
  constexpr float struck = 0.5f, down = 5;  // s
  OpenScreen();
  Cost cost;
  for (auto _ : state)
    cost = Run({.path = "Levels/Dev/CollapseCrowd", .from = struck, .longest = down, .event = [] {
                  std::vector<ScaffoldCollapse*> scaffolds;
                  FindAll(scaffolds);
                  for (ScaffoldCollapse* scaffold : scaffolds)
                    scaffold->Collapse(scaffold->Owner().Position(), Forward);
                  auto* bridge = FindFirst<RopeBridgeReactor>();
                  bridge->React(bridge->Owner().Position(), Assets::Load<Bola::BolaElementDefinition>("Elements/Fire"));
                }});
  Report(state, cost);
}
BENCHMARK(CrowdOnScaffolds)->Iterations(1)->Unit(benchmark::kSecond);

// Ten thieves who are caged in the same moment. The same limits.
void TenCages(benchmark::State& state) {
  constexpr float touched = 0.5f, caged = 5;  // s
  OpenScreen();
  Cost cost;
  for (auto _ : state)
    cost = Run({.path = "Levels/Dev/HeistCrowd", .from = touched, .longest = caged, .event = [] {
                  FindFirst<AlarmArtwork>()->Raise();
                }});
  if (!cost.isCleared) state.SkipWithError("somebody got away");
  Report(state, cost);
}
BENCHMARK(TenCages)->Iterations(1)->Unit(benchmark::kSecond);

// Ten barrels that light each other: how many usual frames the longest frame of a blast takes.
void Blast(benchmark::State& state) {
  OpenScreen();
  Cost cost;
  for (auto _ : state) cost = Run({.path = "Levels/Level_035_StuntYard"});
  if (cost.blasts.size() < 10) state.SkipWithError("some barrels didn't blow up");
  Report(state, cost);
  double longest = 0;
  for (const std::size_t frame : cost.blasts) longest = std::max(longest, cost.shares[frame]);
  state.counters["blast_to_usual"] = longest / cost.At(0.5);
}
BENCHMARK(Blast)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace Doduva
