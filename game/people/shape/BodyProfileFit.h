// Measures how thick a person is over its height on what is seen of it, skin, clothes and hair, as it stands when it is
// made. Coils then lie on slim and fat people, on skirts and coats, without anybody having to write that down.
#pragma once

namespace Doduva::Bola {

class RagdollBindable;

class BodyProfileFit {
 public:
  // Fills in the person's fitted profile and the one that takes in the arms. Leaves a person alone who has them
  // already, or nothing to be measured on.
  static void Apply(RagdollBindable& person);
};

}  // namespace Doduva::Bola
