#include "engine/play/Probes.h"

void Probes::Add(std::string name, Read read) { _values[name] = std::move(read); }
void Probes::Remove(std::string_view name) { _values.Remove(name); }

Json Probes::Value(std::string_view path) const {
    const size_t dot = path.find('.');
    const Read* read = _values.Find(path.substr(0, dot));
    return read ? (*read)(dot == std::string_view::npos ? std::string_view() : path.substr(dot + 1)) : Json();
}

void Probes::AddCommand(std::string name, Command command) { _commands[name] = std::move(command); }

bool Probes::Run(std::string_view word, std::string_view rest) const {
    const Command* command = _commands.Find(word);
    if (command) (*command)(rest);
    return command != nullptr;
}
