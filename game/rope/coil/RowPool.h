// Rows for surfaces that are built anew in every physics step. A row returns by itself once no surface refers to
// it any more, so that wrapping a rope allocates nothing after its first steps.
#pragma once

#include <memory>
#include <vector>

namespace Doduva::Bola::Sim {

class RowPool {
 public:
  std::shared_ptr<std::vector<float>> Take(std::size_t size);  // with whatever values

 private:
  std::vector<std::shared_ptr<std::vector<float>>> rows_;
};

}  // namespace Doduva::Bola::Sim
