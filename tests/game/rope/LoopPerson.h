// A person of 1.7 m with arms, standing at the origin and facing +z, as vertical loops measure it.
#pragma once

#include "game/rope/coil/CylinderSurface.h"
#include "game/rope/loop/VerticalLoopBones.h"

namespace Doduva::Bola::Sim {

struct LoopPerson {
  // Feet, hips, chest, neck, head, crown
  CylinderSurface body{
      {0, 0, 0},
      {0, 1, 0},
      0.2f,
      1.7f,
      std::make_shared<std::vector<float>>(std::vector<float>{0, 0.9f, 1.25f, 1.42f, 1.58f, 1.7f}),
      std::make_shared<std::vector<float>>(std::vector<float>{0.12f, 0.17f, 0.18f, 0.07f, 0.12f, 0.1f}),
      std::make_shared<std::vector<float>>(std::vector<float>{0.1f, 0.13f, 0.14f, 0.07f, 0.11f, 0.1f}),
      {1, 0, 0}};
  VerticalLoopBones bones{.leftUpperLeg = {-0.1f, 0.85f, 0},
                          .leftLowerLeg = {-0.12f, 0.45f, 0},
                          .rightUpperLeg = {0.1f, 0.85f, 0},
                          .rightLowerLeg = {0.12f, 0.45f, 0},
                          .thighRadius = 0.06f,
                          .headCenter = {0, 1.58f, 0},
                          .crotchDrop = 0.06f,
                          .maxBand = 0.06f,
                          .leftArm = {{-0.2f, 1.35f, 0}, {-0.3f, 1.08f, 0}, {-0.33f, 0.8f, 0.05f}, 0.045f},
                          .rightArm = {{0.2f, 1.35f, 0}, {0.3f, 1.08f, 0}, {0.33f, 0.8f, 0.05f}, 0.045f}};
};

}  // namespace Doduva::Bola::Sim
