// The engine's own: the routines that wait.
#pragma once

#include <memory>

#include "engine/core/Routine.h"

namespace Engine {

class Component;

namespace RoutineTasks {
void Resume();                          // those whose wait is over, by their component's order
void Prune();                           // ends those whose object is gone
void Stop(const Component& component);  // all that it started
void StopAll();
void Postpone(double seconds, double realSeconds);  // what those wait for that are set aside
}  // namespace RoutineTasks

}  // namespace Engine
