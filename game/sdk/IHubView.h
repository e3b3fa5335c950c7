// Something that the hub shows on its own canvas, which is on only while any of it is seen.
#pragma once

namespace Pelko::HyperCasual {

class IHubView {
 public:
  virtual ~IHubView() = default;
  virtual void ManualUpdate(float deltaTime) = 0;  // s of real time
  virtual bool Visible() const = 0;
};

}  // namespace Pelko::HyperCasual
