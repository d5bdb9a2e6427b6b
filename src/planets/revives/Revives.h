#pragma once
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

/// Stands in until there are revives: every run ends with its ship.
class NoRevives : public IReviveService {
public:
    explicit NoRevives(IReviveRepository& repository) : _repository(repository) {}
    void Revive() override {}
    void DeclineRevive() override { OnReviveDeclined.Raise(); }
    bool CanRevive() const override { return false; }
    bool CanReviveForFree() const override { return false; }
    int GetRevivesUsed() const override { return _repository.GetReviveUsed(); }
    void SetRevivesUsed(int amount) override { _repository.SetReviveUsed(amount); }
    void AddBonusMaxReviveAmount(const std::string&, int) override {}
    void RemoveBonusMaxReviveAmount(const std::string&) override {}
    void ResetAll() override { SetRevivesUsed(0); }

private:
    IReviveRepository& _repository;
};
