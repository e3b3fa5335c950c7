// The engine's own: where ids come from.
#pragma once

namespace Engine::Ids {

void Restart();  // a new run counts afresh, so that it can be repeated exactly

class Storing {  // what is made meanwhile belongs to stored trees, which outlive runs
 public:
  Storing();
  ~Storing();
  Storing(const Storing&) = delete;
  Storing& operator=(const Storing&) = delete;

 private:
  bool before_;
};

}  // namespace Engine::Ids
