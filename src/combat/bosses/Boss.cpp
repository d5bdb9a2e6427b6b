#include "combat/bosses/Boss.h"

void BossPart::TakeDamage(double damage) {
    if (Owner._isProtected || Owner.IsDead()) return;
    OnDamageTaken.Raise();
    Owner.Take(std::min(damage, _health), *this);
}

Boss::Boss(const BossData& data, const std::vector<double>& weakPointMultipliers)
    : MainPart(*this, data.MaxHealth, data.HealthRatio, 1),
      _damage(data.BossDamage),
      _defense(data.BossDefense),
      _minDamage(data.MinDamage) {
    const size_t count = weakPointMultipliers.size();
    for (size_t i = 0; i < count; i++)
        WeakParts.push_back(std::make_unique<BossPart>(*this, data.PartsMaxHealth / double(count),
                                                       i < data.PartsHealthRatio.size() ? data.PartsHealthRatio[i] : 1,
                                                       weakPointMultipliers[i]));
}

std::vector<double> Boss::GetPartsRatio() const {
    std::vector<double> ratios;
    for (const auto& part : WeakParts) ratios.push_back(part->HealthRatio());
    return ratios;
}

void Boss::Take(double damage, BossPart& part) {
    if (damage <= 0) return;
    const auto lose = [damage](BossPart& from) {
        from._health = std::max(0.0, from._health - damage);
        return from.IsDead();
    };
    const bool isPartLost = lose(part), isLost = &part == &MainPart ? isPartLost : lose(MainPart);
    if (isPartLost) part.OnDied.Raise();
    OnHealthChanged.Raise();
    if (isLost) OnDied.Raise();
}
