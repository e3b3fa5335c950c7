// Who is bound together by one throw, and where.
#include "game/bola/BolaShotContext.h"

namespace Doduva::Bola {

std::optional<BolaShotContext::ClusterPlan> BolaShotContext::PlanCluster(IBindable&, Vec3, Vec3) const { return std::nullopt; }
void BolaShotContext::FormCluster(IBindable&, Vec3, Vec3, const ClusterPlan&) {}

}  // namespace Doduva::Bola
