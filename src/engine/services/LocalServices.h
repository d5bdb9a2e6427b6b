#pragma once

class Container;
class Engine;

/// Binds a local implementation for every outside service, in the project's container: identity, save database, live
/// configuration, notices, reports, and the machine's own dialogs. A real service takes the place of one of them by
/// being bound instead. Reads the options "account" (a folder that stands for the net) and "notice" (the reminder that
/// opened the game).
void InstallLocalServices(Container& project, const Engine& engine);

/// For playtests, once the project has started: the steps `offline` and `service`, the counts "events.NAME", and every
/// value of the services' files: "users", "user", "saves", "server", "orders", "notices".
void OfferServices(Engine& engine);
