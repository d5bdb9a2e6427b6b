#pragma once
#include "engine/core/OrderedMap.h"
#include "engine/core/Stream.h"

/// Revives used in this run; it outlives the levels.
class IReviveRepository {
public:
    virtual ~IReviveRepository() = default;
    virtual void SetReviveUsed(int amount) = 0;
    virtual int GetReviveUsed() const = 0;
};

/// How often a run may go on after the ship has overheated.
class IReviveService {
public:
    virtual ~IReviveService() = default;
    Subject<> OnRevive, OnReviveDeclined;
    virtual void Revive() = 0;
    virtual void DeclineRevive() = 0;
    virtual bool CanRevive() const = 0;
    virtual bool CanReviveForFree() const = 0;
    virtual int GetRevivesUsed() const = 0;
    /// For a run that goes on.
    virtual void SetRevivesUsed(int amount) = 0;
    virtual void AddBonusMaxReviveAmount(const std::string& sourceId, int amount) = 0;
    virtual void RemoveBonusMaxReviveAmount(const std::string& sourceId) = 0;
    /// A new run.
    virtual void ResetAll() = 0;
};

/// One revive is paid for; before it come the free ones that named sources grant.
class ReviveService : public IReviveService {
public:
    explicit ReviveService(IReviveRepository& repository) : _repository(repository) {}
    void Revive() override;
    void DeclineRevive() override { OnReviveDeclined.Raise(); }
    bool CanRevive() const override { return GetRevivesUsed() < InitialReviveLimit + GetBonus(); }
    bool CanReviveForFree() const override { return GetRevivesUsed() < GetBonus(); }
    int GetRevivesUsed() const override { return _repository.GetReviveUsed(); }
    void SetRevivesUsed(int amount) override { _repository.SetReviveUsed(amount); }
    void AddBonusMaxReviveAmount(const std::string& sourceId, int amount) override {
        _bonusFreeRevives[sourceId] += amount;
    }
    void RemoveBonusMaxReviveAmount(const std::string& sourceId) override { _bonusFreeRevives.Remove(sourceId); }
    void ResetAll() override { SetRevivesUsed(0); }

private:
    static constexpr int InitialReviveLimit = 1;
    int GetBonus() const;
    IReviveRepository& _repository;
    OrderedMap<std::string, int> _bonusFreeRevives;
};
