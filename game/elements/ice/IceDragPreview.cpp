/*
 * Builds the picture of the drag line anew at each call of Show, as one mesh: glow, two core
 * strips, shards, sparks and stars. Show first advances the clock and the length that has frozen
 * so far, then packs the line's axes into a Stroke, from which the Add methods place their
 * corners. Between calls only the clock, the frozen length, the shards' freezing times and the
 * sparks last; the stars follow from their index and the clock. BallRotation reads the same clock,
 * so the gems turn only as long as Show is called.
 */
#include "game/elements/ice/IceDragPreview.h"

#include "engine/picture/Renderer.h"
#include "game/elements/fire/FireRibbonRenderer.h"
#include "game/elements/ice/BolaIceLookProfile.h"
#include "game/elements/ice/IceBolaLookFeature.h"
#include "game/elements/ice/IceGemMesh.h"

namespace Doduva::Bola {

using Math = IceBolaLookFeature;

// look_ is declared before mesh_, so it is already filled when the material is read from it; the
// parameter has been moved from by then.
IceDragPreview::IceDragPreview(SceneObject& parent, std::shared_ptr<const BolaIceLookProfile> look)
    : look_(std::move(look)), mesh_("DrawPreviewIce", parent, look_->dragShardMaterial, true) {
  frozenAt_.fill(-1);
}

// ---- The gems at its ends

Quat IceDragPreview::GemTurn(bool isFirst, float degrees) {
  static const Vec3 axisA = Normalize({0.35f, 1, 0.25f}), axisB = Normalize({-0.3f, 1, -0.4f});
  return isFirst ? AngleAxis(degrees, axisA) : AngleAxis(-degrees, axisB);
}

void IceDragPreview::DressBall(SceneObject& ball) {
  if (look_->gemWeights) ball.Get<MeshRenderer>()->mesh = IceGemMesh::Shared();
}

// At 80 degrees a second in the profile the gems turn by a quarter of that: after 10 s by 200
// degrees, one forward and the other backward about its own axis.
Quat IceDragPreview::BallRotation(Vec3 /*self*/, Vec3 /*other*/, bool isStart) {
  return look_->gemWeights ? GemTurn(isStart, Repeat(clock_ * look_->gemTumbleDegPerSec * 0.25f, 360)) : Quat();
}

// ---- The line

void IceDragPreview::Show(Vec3 start, Vec3 end, float /*lineWidth*/) {
  const float seconds = FireRibbonRenderer::FlameClockAdvance();
  // Runs on even without a material, since the gems turn by it.
  clock_ += seconds;
  if (!look_->dragShardMaterial) return;
  mesh_.Begin();
  Stroke stroke{.start = start, .along = mesh_.right, .length = Distance(start, end)};
  if (stroke.length > 1e-5f) stroke.along = (end - start) / stroke.length;
  // Across both the line and the view, so that flat strips show their full width. A line that
  // points at the camera leaves no such direction, and up stands in.
  const Vec3 side = Cross(mesh_.toCamera, stroke.along);
  stroke.side = LengthSquared(side) > 1e-8f ? Normalize(side) : mesh_.up;
  revealed_ = Math::AdvanceReveal(revealed_, stroke.length, look_->dragRevealSpeed, seconds);
  stroke.frozen = std::min(revealed_, stroke.length);

  AddGlow(stroke);
  AddStrip(stroke, look_->dragCoreWidth, look_->dragCoreColor);
  AddStrip(stroke, look_->dragCoreWidth * look_->dragCoreCenterRatio, look_->dragCoreCenterColor);
  AddShards(stroke);
  TickSparks(stroke, seconds);
  AddTwinkles(stroke);
  mesh_.End(0.008f);
}

// A grid of four rows across the line, five corners each, with alpha 0 all along its rim. With a
// width of 0.4 and 1 m frozen the rows stand at −0.2, 0, 1 and 1.2 m, and only the middle two
// shine.
void IceDragPreview::AddGlow(const Stroke& stroke) {
  const Color glow = look_->dragGlowColor, ends = look_->dragEndGlowColor;
  if (const float reach = look_->dragGlowWidth / 2; reach > 0 && stroke.frozen > 0) {  // fades out all round
    struct Row {
      float across, alpha;  // shares
    };
    constexpr std::array<Row, 5> rows{{{-1, 0}, {-0.45f, 0.35f}, {0, 1}, {0.45f, 0.35f}, {1, 0}}};
    std::uint32_t first = 0;
    for (const float distance : {-reach, 0.0f, stroke.frozen, stroke.frozen + reach}) {
      const float alpha = distance >= 0 && distance <= stroke.frozen ? glow.a : 0;
      const std::uint32_t before = first;
      for (std::uint32_t i = 0; i < rows.size(); ++i) {
        const std::uint32_t at = mesh_.Add(stroke.At(distance) + stroke.side * (reach * rows[i].across),
                                           glow.WithAlpha(alpha * rows[i].alpha));
        // The row before the start has none to join. It is the only one with a negative distance,
        // which holds because reach is above 0 here.
        if (i == 0)
          first = at;
        else if (distance >= 0)
          mesh_.AddQuad(before + i - 1, before + i, at, at - 1);
      }
    }
  }
  if (look_->dragEndGlowRadius <= 0) return;
  for (const float end : {0.0f, stroke.length})
    mesh_.AddDisc(stroke.At(end), look_->dragEndGlowRadius, ends, ends.WithAlpha(0));
}

void IceDragPreview::AddStrip(const Stroke& stroke, float width, Color color) {
  if (width <= 0 || stroke.frozen <= 0) return;
  const Vec3 out = stroke.side * (width / 2), end = stroke.At(stroke.frozen);
  const std::uint32_t first = mesh_.Add(stroke.start - out, color);
  for (const Vec3 corner : {stroke.start + out, end + out, end - out}) mesh_.Add(corner, color);
  mesh_.AddQuad(first, first + 1, first + 2, first + 3);
}

// ---- Shards

float IceDragPreview::EndClear() const {
  return look_->dragEndBalls ? std::max(look_->dragEndBallScale, 0.001f) / 2 : 0;
}

// A shard's distance from the start depends on its index and not on the line's length, so shards
// don't slide as the line grows. The loop runs past count to the end of the array so that those
// the line no longer reaches forget their time, and grow afresh when it reaches them again.
void IceDragPreview::AddShards(const Stroke& stroke) {
  const BolaIceLookProfile& look = *look_;
  const float clear = EndClear();
  const int count = Math::ShardCount(look, stroke.length, clear, clear, static_cast<int>(MaxShards));
  const float sparkle = Math::SparkleCenter(look, stroke.length, clock_);
  for (int i = 0; i < static_cast<int>(MaxShards); ++i) {
    float& frozenAt = frozenAt_[static_cast<std::size_t>(i)];
    const float distance = Math::ShardCenterDistance(look, i, clear);
    if (i >= count || distance > revealed_) {
      frozenAt = -1;
      continue;
    }
    if (frozenAt < 0) frozenAt = clock_;
    const float age = clock_ - frozenAt, scale = Math::ShardAppearScale(age, look.dragShardAppearSeconds);
    if (scale <= 0) continue;
    const float flash = Math::ShardFlash(age, look.dragShardAppearSeconds) * look.dragShardFlash;
    // 1.7 radians from one shard to the next keep neighbours from rocking in step.
    const float bob =
        std::sin(clock_ * look.dragShardBobSpeed + 1.7f * static_cast<float>(i)) * look.dragShardBobRadians;
    AddShard(stroke, stroke.At(distance), scale,
             std::max(Math::SparkleBoost(distance, sparkle, look.dragSparkleBand), flash), bob);
  }
}

// A diamond of four facets, lit from the upper left.
void IceDragPreview::AddShard(const Stroke& stroke, Vec3 center, float scale, float whiteness, float bob) {
  const BolaIceLookProfile& look = *look_;
  const float halfLength = look.dragShardLength / 2 * scale, halfWidth = look.dragShardWidth / 2 * scale;
  const Vec3 along = stroke.along * std::cos(bob) + stroke.side * std::sin(bob);
  const Vec3 across = stroke.side * std::cos(bob) - stroke.along * std::sin(bob);
  if (whiteness > 0.01f && look.dragShardHaloScale > 0)
    mesh_.AddDisc(center, 2 * halfLength * look.dragShardHaloScale, look.dragGlowColor.WithAlpha(0.55f * whiteness),
                  look.dragGlowColor.WithAlpha(0));
  const auto addDiamond = [&](float tip, float flank, Color color) {
    const std::uint32_t first = mesh_.Add(center + along * tip, color);
    for (const Vec3 corner : {across * flank, -along * tip, -across * flank}) mesh_.Add(center + corner, color);
    mesh_.AddQuad(first, first + 1, first + 2, first + 3);
  };
  // The sharper the tip, the farther it must move for an even border. With half sizes 0.12 and
  // 0.04 and an outline of 0.25 the border is 0.01 and the slope 3, so the flanks move out by 0.01
  // and the tips by about 0.032.
  const float border = halfWidth * look.dragShardOutline, slope = halfLength / std::max(halfWidth, 1e-3f);
  if (border > 0)
    addDiamond(halfLength + border * std::sqrt(slope * slope + 1), halfWidth + border, look.dragShardOutlineColor);

  const Vec2 light(-0.6f, 0.8f);
  const auto onScreen = [this](Vec3 way) { return Vec2(Dot(way, mesh_.right), Dot(way, mesh_.up)); };
  const float lit = Dot(onScreen(across), light) >= 0 ? 1.0f : -1.0f;
  const Vec3 core = center + across * (lit * 0.18f * halfWidth);
  for (const auto& [tip, flank] : {std::pair(1, 1), std::pair(-1, 1), std::pair(-1, -1), std::pair(1, -1)}) {
    const Vec3 a = along * static_cast<float>(tip), b = across * static_cast<float>(flank);
    const Vec2 facing = onScreen(a + b);
    // 1 for a facet that faces the light, 0.5 for one at right angles to it, 0 for one turned
    // away.
    const float share = 0.5f + 0.5f * Dot(facing, light) / std::max(Length(facing), 1e-5f);
    const Color face = Lerp(look.dragShardDarkColor, look.dragShardLightColor, Clamp01(share));
    const Color white = look.dragSparkleColor, outer = Lerp(face, white, Clamp01(whiteness));
    // Each facet adds three corners of its own, so that its shade ends sharply at the edge to the
    // next.
    const std::uint32_t first =
        mesh_.Add(core, Lerp(Lerp(face, look.dragShardCoreColor, 0.65f), white, Clamp01(whiteness)));
    mesh_.Add(center + a * halfLength, outer);
    mesh_.Add(center + b * halfWidth, outer);
    mesh_.AddTriangle(first, first + 1, first + 2);
  }
}

// ---- Sparks where it freezes, and stars all along

void IceDragPreview::AddFront(const Stroke& stroke) {
  const float radius = look_->dragFrontGlowRadius, alpha = look_->dragFrontGlowColor.a;
  if (radius <= 0 || alpha <= 0) return;
  const Vec3 front = stroke.At(revealed_);
  const Color middle = look_->dragGlowColor.WithAlpha(0.45f * alpha);
  mesh_.AddDisc(front, 0.4f * radius, look_->dragFrontGlowColor, middle);
  mesh_.AddRing(front, 0.4f * radius, radius, middle, middle.WithAlpha(0));
}

void IceDragPreview::TickSparks(const Stroke& stroke, float seconds) {
  const BolaIceLookProfile& look = *look_;
  // Those whose life would end in this step go first, so the share of life left to the others
  // stays above 0 when they are drawn.
  std::erase_if(sparks_, [seconds](const Spark& spark) { return spark.life <= spark.age + seconds; });
  for (Spark& spark : sparks_) {
    spark.position += spark.velocity * seconds;
    spark.velocity -= mesh_.up * (look.dragFrontSparkGravity * seconds);
    spark.age += seconds;
  }
  const bool isFreezing = revealed_ < stroke.length - 1e-4f;
  if (isFreezing) AddFront(stroke);
  // Fractions carry over: 30 a second at 60 frames add 0.5 a frame, which makes a spark every
  // second frame. Once the line has frozen through, the rest is dropped.
  sparksOwed_ = isFreezing ? sparksOwed_ + std::max(look.dragFrontSparkPerSecond, 0.0f) * seconds : 0;
  for (; sparksOwed_ >= 1; --sparksOwed_) {
    // Continue still counts the debt down, so a full list loses sparks instead of saving them up
    // for a later burst.
    if (sparks_.size() >= MaxSparks) continue;
    const int number = sparksMade_++;
    const auto random = [number](int salt) { return 2 * Math::Hash01(number, salt) - 1; };
    const Vec3 burst = mesh_.up * (random(12) + 0.3f) + mesh_.right * random(11) + stroke.along * 0.5f;
    sparks_.push_back(
        {stroke.At(revealed_), burst * look.dragFrontSparkSpeed, 0, (1 + 0.3f * random(13)) * look.dragFrontSparkLife});
  }
  for (const Spark& spark : sparks_) {
    const float left = 1 - spark.age / spark.life;
    AddStar(spark.position, mesh_.right, mesh_.up, (0.2f + 0.8f * left) * look.dragFrontSparkSize,
            look.dragSparkleColor.WithAlpha(left * look.dragSparkleColor.a));
  }
}

void IceDragPreview::AddTwinkles(const Stroke& stroke) {
  const BolaIceLookProfile& look = *look_;
  if (look.dragTwinklePerMeter <= 0) return;
  const Vec3 a = Normalize(stroke.along + stroke.side), b = Normalize(stroke.along - stroke.side);
  const float last = std::min(stroke.frozen, stroke.length - EndClear());
  for (int i = 0; i < static_cast<int>(MaxTwinkles); ++i) {
    // One star to each cell of the line, anywhere within it: at 5 per metre the fourth lies
    // between 0.6 and 0.8 m. As the cells follow one another, the first star beyond the end can
    // stop the loop.
    const float distance = (static_cast<float>(i) + Math::Hash01(i, 1)) / look.dragTwinklePerMeter;
    if (distance > last) break;
    const float brightness = Math::TwinkleAlpha(clock_, look.dragTwinklePeriod, Math::Hash01(i, 3));
    if (brightness <= 0.01f) continue;
    const Vec3 center = stroke.At(distance) + stroke.side * ((2 * Math::Hash01(i, 2) - 1) * look.dragTwinkleSpread);
    const float size = (0.5f + 0.5f * brightness) * (0.6f + 0.4f * Math::Hash01(i, 4)) * look.dragTwinkleSize;
    AddStar(center, a, b, size, look.dragSparkleColor.WithAlpha(brightness * look.dragSparkleColor.a));
  }
}

// With four points, and a glow round it.
void IceDragPreview::AddStar(Vec3 center, Vec3 a, Vec3 b, float size, Color color) {
  if (look_->dragTwinkleGlow > 0)
    mesh_.AddDisc(center, 0.9f * size, look_->dragGlowColor.WithAlpha(look_->dragTwinkleGlow * color.a),
                  look_->dragGlowColor.WithAlpha(0));
  for (const auto& [along, across] : {std::pair(a, b), std::pair(b, a)}) {
    const std::uint32_t first = mesh_.Add(center + along * size, color.WithAlpha(0));
    mesh_.Add(center + across * (0.22f * size), color);
    mesh_.Add(center - along * size, color.WithAlpha(0));
    mesh_.Add(center - across * (0.22f * size), color);
    // The diamond is cut between its flanks, the corners with full colour. A cut from tip to tip,
    // where alpha is 0, would leave its middle transparent.
    mesh_.AddTriangle(first, first + 1, first + 3);
    mesh_.AddTriangle(first + 1, first + 2, first + 3);
  }
}

}  // namespace Doduva::Bola
