/*
 * Turns clicks and keys into calls on a ragdoll controller and shows its state in a panel. OnFrame
 * detects a new press, sends it to reach, push or shoot, and then handles the keys; OnGui reads
 * the same flags back. The flags remember only what was switched here, while muscle weight and
 * balance are read from the controller itself. Clicks, keys and panel need a controller that has
 * parts.
 */
#include "game/dev/RagdollSandboxHarness.h"

#include "engine/animation/Animator.h"
#include "engine/app/Gui.h"
#include "engine/canvas/Canvas.h"
#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Graphics.h"
#include "engine/picture/Renderer.h"
#include "game/people/body/ActiveRagdollController.h"

namespace Doduva::ActiveRagdoll::Debugging {

COMPONENT(RagdollSandboxHarness);

void RagdollSandboxHarness::OnStart() {
  if (controller && controller->TargetRoot()) animator_ = controller->TargetRoot()->InChildren<Animator>();
}

void RagdollSandboxHarness::OnFrame() {
  // The pointer's state is stored before the early return, so a button held while the camera is
  // missing doesn't count as a new press later. Down for three frames gives one click, on the
  // first.
  const bool wasDown = std::exchange(pointerWasDown_, Input::IsPointerDown()), isPress = pointerWasDown_ && !wasDown;
  const Camera* camera = Camera::Main();
  if (!controller || controller->Parts().empty() || !camera) return;
  controller->EnsureDynamicMode();  // or it would stand on its animation and feel nothing
  if (isPress) Click(camera->ScreenRay(Input::PointerPosition()));
  PressKeys();
}

// ---- Mouse -------------------------------------------------------------------------------------

void RagdollSandboxHarness::Click(const LineRay& ray) {
  if (Input::IsHeld(Key::K))
    Reach(ray);
  else if (Input::IsHeld(Key::Shift))
    Push(ray);
  else
    Shoot(ray);
}

void RagdollSandboxHarness::Reach(const LineRay& ray) {
  // A ray has no depth of its own, so the torso's distance gives it: with the torso 4 m from the
  // ray's origin, the hand goes for the point 4 m along the ray.
  const Vec3 point = ray.At(Distance(ray.origin, controller->Part(RagdollPartId::Torso)->body->Position()));
  controller->SetEffectorTargetWorld(RagdollEffectorId::RightHand, point, 1);
  reaching_ = true;
  Log::Info(fmt::format("[Harness] 右手をワールド点へ {} リーチ", ToText(point)), this);
}

void RagdollSandboxHarness::Push(const LineRay& ray) {
  const auto hit = Physics::Ray(ray.origin, ray.direction, 100);
  if (!hit || !hit->body) return;
  // Applied at the hit point, so a hit off the centre of mass turns the body as well.
  hit->body->AddForceAt(ray.direction * hitImpulse, hit->point, Push::Impulse);
  Log::Info(fmt::format("[Harness] インパルス {} N·s → {}（{:.1f}kg）", hitImpulse, hit->body->Owner().Name(),
                        hit->body->Mass()),
            this);
}

void RagdollSandboxHarness::Shoot(const LineRay& ray) {
  SceneObject& ball = *new SceneObject("TestBall");
  ball.SetPosition(ray.At(0.5f));
  ball.SetLocalScale(ballRadius * 2);
  ball.Add<MeshRenderer>().mesh = Mesh::Sphere();
  ball.Add<SphereCollider>();
  auto& body = ball.Add<Rigidbody>();
  body.SetMass(ballMass);
  // At 14 m/s a ball covers 0.28 m in 0.02 s, more than its own diameter of 0.24, so it could
  // otherwise pass a thin limb between two steps.
  body.SetDetection(CollisionDetection::Speculative);
  body.SetVelocity(ray.direction * ballSpeed);
  Destroy(&ball, ballLifetime);
  balls_.push_back(&ball);
  // The cap works beside the lifetime: with 10 allowed, the eleventh shot drops the oldest.
  // Entries leave the deque only here.
  for (; static_cast<int>(balls_.size()) > maxLiveBalls; balls_.pop_front()) Destroy(balls_.front().get());
}

// ---- Keys --------------------------------------------------------------------------------------

void RagdollSandboxHarness::PressKeys() {
  if (Input::WasPressed(Key::H)) {
    attention_ = !attention_;
    if (attention_)
      controller->AttentionPose(1);
    else
      controller->ClearAttentionPose();
  }
  // K with a click sets the same flag, so the next J then lets go with both hands.
  if (Input::WasPressed(Key::J)) ReachForward(!reaching_);
  if (Input::WasPressed(Key::R)) {
    relaxed_ = !relaxed_;
    if (relaxed_)
      controller->Relax();
    else
      controller->Recover();
  }
  // The switch goes by the controller's value, not by a flag of its own: 0.3 goes to 1, 0.8 to 0.
  if (Input::WasPressed(Key::B)) controller->SetBalanceAssist(controller->BalanceAssist() > 0.5f ? 0 : 1);
  if (Input::WasPressed(Key::W) && animator_) {
    walking_ = !walking_;
    animator_->SetFloat("Speed", walking_ ? 1 : 0);
  }
  // Digit 3 gives 3 / 5 = 0.6. The codes from Digit0 to Digit5 must follow one another.
  for (int digit = 0; digit <= 5; ++digit)
    if (Input::WasPressed(static_cast<Key>(static_cast<int>(Key::Digit0) + digit)))
      controller->SetMuscleWeight(static_cast<float>(digit) / 5);
}

void RagdollSandboxHarness::ReachForward(bool on) {
  reaching_ = on;
  if (!on) {
    controller->ClearEffector(RagdollEffectorId::LeftHand);
    controller->ClearEffector(RagdollEffectorId::RightHand);
    return;
  }
  const Vec3 to = reachForwardOffset;
  controller->SetEffectorTargetBodyOffset(RagdollEffectorId::LeftHand, {-to.x, to.y, to.z}, 1);
  controller->SetEffectorTargetBodyOffset(RagdollEffectorId::RightHand, to, 1);
}

// ---- Panel -------------------------------------------------------------------------------------

void RagdollSandboxHarness::OnGui() {
  if (!controller || controller->Parts().empty()) return;
  const Vec2 size{360, 280};  // pixels, 10 from the upper left corner
  // The rectangle's y counts from the bottom: on a screen 1080 high it is 1080 - 10 - 280 = 790.
  if (Gui::Begin("Ragdoll", {{10, Graphics::ScreenSize().y - 10 - size.y}, size})) {
    Gui::Line(fmt::format("筋力 MuscleWeight: {:.2f}（0-5キー / R=脱力トグル）", controller->MuscleWeight()));
    Gui::Line(fmt::format("バランス BalanceAssist: {:.2f}（Bキー）", controller->BalanceAssist()));
    Gui::Line(fmt::format("平均関節誤差: {:.1f}°", controller->AverageJointErrorDeg()));
    Gui::Line(fmt::format("Hips高さ: {:.2f} m", controller->Parts()[0].body->Position().y));
    Gui::Line(walking_ ? "歩行中（W=停止）" : "待機中（W=歩行）");
    const auto *left = controller->GetEffector(RagdollEffectorId::LeftHand),
               *right = controller->GetEffector(RagdollEffectorId::RightHand);
    if (left && right)
      Gui::Line(fmt::format("位置制御 手L w={:.2f} 誤差{:.0f}cm / 手R w={:.2f} 誤差{:.0f}cm", left->weight,
                            left->lastErrorMeters * 100, right->weight, right->lastErrorMeters * 100));
    Gui::Line(fmt::format("H=気をつけ[{}] / J=前方リーチ[{}] / K+クリック=右手リーチ", attention_ ? "ON" : "off",
                          reaching_ ? "ON" : "off"));
    Gui::Line("左クリック=球射出 / Shift+クリック=インパルス");
  }
  // Stands outside the if, so that it runs when Begin returns false too.
  Gui::End();
}

}  // namespace Doduva::ActiveRagdoll::Debugging
