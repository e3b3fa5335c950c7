// The game's clocks.
#pragma once

namespace Engine {

// Inside a physics step Now() and Delta() are the step's own: equal for all callbacks of one step,
// one step later in the next, also when a frame holds two. Both clocks lie on one axis.
namespace Time {
float Now();              // s of game time since the program started; until a frame's steps are over the last frame's
float Delta();            // s of game time since the last frame, or the step's length; 0 while paused
float RealNow();          // s, never slowed
float RealDelta();        // s, never slowed nor cut
double RealSinceStart();  // s, read afresh at every call; runs that follow it can't be repeated
float Step();             // length of a physics step: 0.02 s unless set
void SetStep(float seconds);  // kept between 0.001 and 0.05 s
float Scale();
void SetScale(float scale);
float LongestFrame();  // s: a frame counts for at most so much game time
long Frame();
bool InStep();
}  // namespace Time

}  // namespace Engine
