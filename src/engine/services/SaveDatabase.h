#pragma once
#include "engine/services/ServiceControl.h"

/// A tree of JSON on the net, addressed by paths like "users/ID/save". Every call may end in a ServiceError; then
/// nothing has changed.
class ISaveDatabase {
public:
    virtual ~ISaveDatabase() = default;
    /// Null for what is not there. Children of a node stand in the order of their keys.
    virtual Task<Json> Read(std::string path) = 0;
    virtual Task<> Set(std::string path, Json value) = 0;
    /// Several children of one node at once; the others stay.
    virtual Task<> Update(std::string path, Json children) = 0;
    virtual Task<> Remove(std::string path) = 0;
    /// Unique, and later ones sort behind earlier ones.
    virtual std::string NewKey() = 0;
};

/// A file for each child of "users", in the account folder.
class LocalSaveDatabase final : public ISaveDatabase {
public:
    LocalSaveDatabase(ServiceControl& control, Random& random);
    Task<Json> Read(std::string path) override;
    Task<> Set(std::string path, Json value) override;
    Task<> Update(std::string path, Json children) override;
    Task<> Remove(std::string path) override;
    std::string NewKey() override;

private:
    struct Address {
        ServiceFile file;
        std::vector<std::string> steps;
    };
    Address Find(const std::string& path) const;
    ServiceFile FileOf(const std::string& user) const;
    ServiceControl& _control;
    Random& _random;
    int64_t _lastKey = 0;
    Subscription _deletion;
};
