// What the hub needs of the maker's sound manager: its clock, and silence around adverts. Levels are in decibels.
#pragma once

namespace Pelko {

class ISoundManager {
 public:
  virtual ~ISoundManager() = default;
  virtual void ManualStart() = 0;
  virtual void ManualUpdate(float deltaTime) = 0;  // s of real time
  virtual void StopAllSe() = 0;
  virtual float MasterVolume() const = 0;
  virtual void FadeMasterVolume(float targetVolume, float duration) = 0;  // dB, s
  virtual float SilenceThresholdDb() const = 0;
};

}  // namespace Pelko
