// Why somebody dropped out of play, in one word for the play's telemetry.
#pragma once

#include <array>
#include <string_view>

namespace Doduva::Bola {

// Holds the words for the reasons, a list of them all, and the rule for an empty one. The watchers
// and FallOutNeutralizer hand these constants on with a forfeit, and ForfeitReasonLog stores them
// after Normalize. Nothing here turns away a word that isn't in the list.
class ForfeitReasons {
 public:
  static constexpr std::string_view Other = "other";
  static constexpr std::string_view Offscreen = "offscreen";
  static constexpr std::string_view Downed = "downed";
  static constexpr std::string_view Water = "water";
  static constexpr std::string_view Keeper = "keeper";
  static constexpr std::string_view Treadmill = "treadmill";
  static constexpr std::string_view Seesaw = "seesaw";
  static constexpr std::string_view PowerLine = "powerline";
  static constexpr std::string_view Cart = "cart";
  static constexpr std::string_view Zipline = "zipline";
  static constexpr std::string_view Flood = "flood";
  static constexpr std::string_view Current = "current";
  static constexpr std::string_view Pigeon = "pigeon";
  static constexpr std::string_view Cannon = "cannon";
  static constexpr std::string_view Fall = "fall";
  static constexpr std::string_view Shark = "shark";
  static constexpr std::string_view Minecart = "minecart";
  static constexpr std::string_view Stampede = "stampede";
  static constexpr std::string_view Gorilla = "gorilla";
  // Written with an underscore, whereas "powerline" is one word.
  static constexpr std::string_view RubberBall = "rubber_ball";
  static constexpr std::string_view Heavy = "heavy";
  static constexpr std::string_view Pendulum = "pendulum";
  static constexpr std::string_view Car = "car";

  // Filled by hand: a new constant has to be entered here as well, while the array's size follows
  // from its elements.
  static constexpr std::array All{Other,    Offscreen, Downed,  Water,      Keeper, Treadmill, Seesaw, PowerLine,
                                  Cart,     Zipline,   Flood,   Current,    Pigeon, Cannon,    Fall,   Shark,
                                  Minecart, Stampede,  Gorilla, RubberBall, Heavy,  Pendulum,  Car};

  // Gives a view and copies nothing, so the result lasts no longer than the text passed in; the
  // log makes a string of it.
  static constexpr std::string_view Normalize(std::string_view reason) { return reason.empty() ? Other : reason; }
};

}  // namespace Doduva::Bola
