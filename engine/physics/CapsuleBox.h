// Where a capsule touches a box. Most of what the limbs of people touch are boxes: floors, walls and their own trunks.
#pragma once

#include <BulletCollision/CollisionDispatch/btConvexConvexAlgorithm.h>

namespace Engine {

class CapsuleBox final : public btCollisionAlgorithm {
 public:
  CapsuleBox(btPersistentManifold* shared, const btCollisionAlgorithmConstructionInfo& info)
      : btCollisionAlgorithm(info), manifold_(shared) {}
  ~CapsuleBox() override;

  void processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b, const btDispatcherInfo&,
                        btManifoldResult* result) override;
  btScalar calculateTimeOfImpact(btCollisionObject*, btCollisionObject*, const btDispatcherInfo&,
                                 btManifoldResult*) override {
    return 1;
  }
  void getAllContactManifolds(btManifoldArray& all) override {
    if (owns_) all.push_back(manifold_);
  }

  // Makes one for every such pair that doesn't ask for several points at once.
  struct Maker final : btCollisionAlgorithmCreateFunc {
    btConvexConvexAlgorithm::CreateFunc& general;
    explicit Maker(btConvexConvexAlgorithm::CreateFunc& general) : general(general) {}
    btCollisionAlgorithm* CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                   const btCollisionObjectWrapper* a,
                                                   const btCollisionObjectWrapper* b) override;
  };

 private:
  btPersistentManifold* manifold_;
  bool owns_ = false;
};

}  // namespace Engine
