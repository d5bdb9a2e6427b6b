#pragma once
#include "engine/core/Stream.h"

// The numbers that change during a fight: speed, critical rate, a weapon's fire rate. Each is a base value and the
// bonuses that perks, gear and planets lend to it.
//
//     auto& damage = StatExtensions::RegisterForUpdates(_damage, _stats);    // the owner recomputes what is dirty
//     Stat<double> rage(0.2, "Adrenaline");                                  // a source, kept by whoever lends it
//     _damage.AddMultiplier(rage);
//     rage.ChangeValue(0.4);                                                 // counts from the owner's next pass on

class IUpdatableStat {
public:
    virtual ~IUpdatableStat() = default;
    virtual void UpdateValue() = 0;
    virtual bool IsDirty() const = 0;
    virtual void SetDirty(bool dirty) = 0;
};

/// One source of a bonus. It must outlive its place in a stat: take it back before it goes.
template <class T>
class Stat {
public:
    Stat(T value, std::string source) : Value(value), Source(std::move(source)) {}
    Stat(const Stat&) = delete;
    void AddOwner(IUpdatableStat& owner) { _owners.push_back(&owner); }
    void RemoveOwner(IUpdatableStat& owner) {
        const auto found = std::find(_owners.begin(), _owners.end(), &owner);
        if (found != _owners.end()) _owners.erase(found);
    }
    /// The stats that hold it learn of it at their owner's next pass.
    void ChangeValue(T value) {
        if (Value == value || (value != value && Value != Value)) return;
        Value = value;
        for (IUpdatableStat* owner : _owners) owner->SetDirty(true);
    }
    T Value;
    const std::string Source;

private:
    std::vector<IUpdatableStat*> _owners;
};

/// One layer of a shield: what is left of it, and its full size.
class StatMaxDouble : public Stat<double> {
public:
    StatMaxDouble(double value, std::string source) : Stat(value, std::move(source)), MaxValue(value) {}
    const double MaxValue;
};

/// What all stats share: the mark for their owner's pass, and the list of sources.
class StatBase : public IUpdatableStat {
public:
    explicit StatBase(std::string name) : _name(std::move(name)) {}
    StatBase(const StatBase&) = delete;
    bool IsDirty() const override { return _isDirty; }
    void SetDirty(bool dirty) override { _isDirty = dirty; }

protected:
    template <class T, class S>
    void Add(std::vector<S*>& list, S& source) {
        source.AddOwner(*this);
        list.push_back(&source);
    }
    template <class S>
    void Remove(std::vector<S*>& list, S& source) {
        source.RemoveOwner(*this);
        const auto found = std::find(list.begin(), list.end(), &source);
        if (found != list.end()) list.erase(found);
    }
    /// The log tells what each source does to a number. Whole ones are written without decimals.
    template <class S>
    void Tell(std::string_view what, const Stat<S>& source, double total) const {
        const int decimals = std::is_integral_v<S> ? 0 : 4;
        Log::Info(
            Format("[Stat] {0} From source: {1} {2}: {3} Total value: {4}",
                   {_name, source.Source, what, ToText(double(source.Value), decimals), ToText(total, decimals)}));
    }
    const std::string _name;
    bool _isDirty = false;
};

/// (base + bonuses) × (1 + multipliers): two of +10 % give × 1.2. Whole numbers are cut towards zero.
template <class T>
class StandardStat : public StatBase {
public:
    StandardStat(T base, std::string name) : StatBase(std::move(name)), BaseValue(base) { UpdateValue(); }
    void AddBonus(Stat<T>& bonus);
    void RemoveBonus(Stat<T>& bonus);
    void AddMultiplier(Stat<double>& multiplier);
    /// Holds from the next recomputation on.
    StandardStat& ClampMin(T min) {
        _min = min;
        return *this;
    }
    T Value() const { return _value; }
    void UpdateValue() override;

    Subject<> StatChangedEvent;
    T BaseValue;

private:
    std::vector<Stat<T>*> _bonuses;
    std::vector<Stat<double>*> _multipliers;
    std::optional<T> _min;
    T _value{};
};
using StandardStatDouble = StandardStat<double>;
using StandardStatFloat = StandardStat<float>;
using StandardStatInt = StandardStat<int>;

/// Buffs add up, each debuff is a factor of its own: two of −50 % leave a quarter. A source is a debuff if it is below
/// 0 when it is added, and stays one until it is taken back.
class DebuffStat : public StatBase {
public:
    DebuffStat(double base, std::string name);
    void AddBonus(Stat<double>& bonus);
    void RemoveBonus(Stat<double>& bonus);
    double Value() const { return _value; }
    void UpdateValue() override;
    Subject<> StatChangedEvent;

private:
    std::vector<Stat<double>*> _buffs, _debuffs;
    double _base, _value = 0;
};

/// Independent chances: the value is the probability that none of them comes true.
class PolynomialStatDouble : public StatBase {
public:
    PolynomialStatDouble(double base, std::string name);
    /// A chance of 1 or more is refused.
    void AddBonus(Stat<double>& bonus);
    void RemoveBonus(Stat<double>& bonus);
    double Value() const { return _value; }
    void UpdateValue() override;
    Subject<> StatChangedEvent;

private:
    std::vector<Stat<double>*> _bonuses;
    double _base, _value = 0;
};

/// A shield of layers; the last one added takes damage first.
class LayersStatDouble : public StatBase {
public:
    explicit LayersStatDouble(std::string name) : StatBase(std::move(name)) {}
    void AddBonus(StatMaxDouble& layer);
    void RemoveBonus(StatMaxDouble& layer);
    /// What the layers did not take. Emptied layers are gone.
    double Absorb(double amount);
    double Value();
    double MaxValue() const { return _maxValue; }
    void UpdateValue() override;

private:
    std::vector<StatMaxDouble*> _layers;
    double _value = 0, _maxValue = 0;
};

using UpdatableStats = std::vector<IUpdatableStat*>;
namespace StatExtensions {
template <class S>
S& RegisterForUpdates(S& stat, UpdatableStats& list) {
    list.push_back(&stat);
    return stat;
}
/// The owner's pass, once a frame: recomputes what changed.
void UpdateDirty(const UpdatableStats& list);
}  // namespace StatExtensions
