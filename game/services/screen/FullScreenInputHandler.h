// The whole screen as one target for fingers, below everything on a canvas, and what each finger does there.
#pragma once

#include <chrono>
#include <limits>
#include <map>
#include <vector>

#include "engine/canvas/Canvas.h"
#include "game/services/Names.h"

namespace Pelko {

class IPointer {  // a finger, read by others; normalised positions are shares of the screen's shorter side
 public:
  virtual ~IPointer() = default;
  virtual Vec2 ScreenPosition() const = 0;  // pixels
  virtual Vec2 NormalizedScreenPosition() const = 0;
  virtual Vec2 DownScreenPosition() const = 0;       // where it was pressed last
  virtual Vec2 DownScreenPositionDelta() const = 0;  // since then
  virtual Vec2 DownNormalizedScreenPosition() const = 0;
  virtual Vec2 DownNormalizedScreenPositionDelta() const = 0;
  virtual bool Down() const = 0;
  virtual int Id() const = 0;
  virtual std::chrono::system_clock::time_point DownTime() const = 0;
  virtual void ResetDownPointer() = 0;  // as if it had been pressed where it is now
};

class FullScreenInputHandler : public Component, public IRaycaster, public IPointerDown, public IPointerUp {
 public:
  IPointer& MainPointer() { return mainPointer_; }  // follows whichever finger moved last
  std::vector<IPointer*> GetPointers();
  IPointer* GetPointer(int id);  // null when there is none
  bool AnyDown() const;
  static Vec2 NormalizePointer(Vec2 pixels);
  void ManualLateUpdate();  // once a frame, after the fingers: forgets those that have left

  SceneObject* PointerTarget(const PointerEvent& event) override;
  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override;

 private:
  class Pointer final : public IPointer {
   public:
    explicit Pointer(int id) : id_(id) {}
    void MoveTo(Vec2 pixels);
    void Press(Vec2 pixels);
    void Release() { down_ = false; }
    bool WasSeenNow() const;

    Vec2 ScreenPosition() const override { return position_; }
    Vec2 NormalizedScreenPosition() const override { return NormalizePointer(position_); }
    Vec2 DownScreenPosition() const override { return downPosition_; }
    Vec2 DownScreenPositionDelta() const override { return position_ - downPosition_; }
    Vec2 DownNormalizedScreenPosition() const override { return NormalizePointer(downPosition_); }
    Vec2 DownNormalizedScreenPositionDelta() const override { return NormalizePointer(position_ - downPosition_); }
    bool Down() const override { return down_; }
    int Id() const override { return id_; }
    std::chrono::system_clock::time_point DownTime() const override { return downTime_; }
    void ResetDownPointer() override { downPosition_ = position_; }

   private:
    int id_;
    Vec2 position_{}, downPosition_{};
    bool down_ = false;
    std::chrono::system_clock::time_point downTime_;
    long updateFrame_ = 0;
  };
  Pointer& Of(int id) { return pointers_.try_emplace(id, id).first->second; }

  std::map<int, Pointer> pointers_;
  Pointer mainPointer_{std::numeric_limits<int>::min()};
};

}  // namespace Pelko
