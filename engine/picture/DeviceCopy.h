// The graphics' copy of a mesh or a picture. A copy of the thing itself starts without one.
#pragma once

#include <memory>

namespace Engine {

template <class T>
class DeviceCopy {
 public:
  DeviceCopy() = default;
  DeviceCopy(const DeviceCopy&) {}
  DeviceCopy(DeviceCopy&&) noexcept = default;
  DeviceCopy& operator=(const DeviceCopy&) {
    copy_.reset();
    return *this;
  }
  DeviceCopy& operator=(DeviceCopy&&) noexcept = default;

  T& Get() {  // made on first request
    if (!copy_) copy_ = std::make_shared<T>();
    return *copy_;
  }

 private:
  std::shared_ptr<T> copy_;
};

}  // namespace Engine
