#pragma once
#include "engine/scene/Object.h"

// Templates are XML files below assets/views/, found by their name without folder and ending.
//
//     <popup class="GameSettingsPopupView" style="window">      class: a component of that name joins the object
//       <text key="GENERIC_SETTINGS" style="title"/>            an element's tag makes an object of its own
//       <row gap="24">
//         <toggle name="music"/>                                 wired to the field `Toggle* music` of the class
//         <slider name="musicVolume" max="100" grow="1"/>
//       </row>
//       <spin speed="90"/>                                       any other component joins the object around it
//     </popup>
//
// Every object takes: name tag layer active position rotation scale. All other attributes are settings (FIELDS) of
// its components.
//
// Parts are pieces that many views share, in assets/views/parts/*.xml:
//
//     <part tag="button" style="gold">
//       <button picture="btn_gold" height="{height|140}">
//         <picture if="{icon}" picture="{icon}"/>
//         <text text="{text}" key="{key}"/>
//         <children/>
//       </button>
//     </part>
//
// used as <button style="gold" text="Launch" name="launch"/>. Attributes that the part does not name in braces go to
// its first element, which may be a part as well; {a|b} has a default; a setting that is nothing but an absent value is left out.

struct TemplateNode;

/// Reads templates and makes objects of them. A fault in one is a DataError with file and line.
class Templates {
public:
    explicit Templates(World& world);
    ~Templates();

    /// Makes a component usable in templates, as a tag ("text") or a class ("GameSettingsPopupView").
    template <class T>
    static void Register(std::string name) {
        static ComponentType type = ComponentTypeOf<T>();
        type.name = name;
        Register(std::move(name), type);
    }

    /// Copies, injects from these services, runs the created hooks, and returns, all in one call.
    Object& Instantiate(std::string_view name, Object& parent, Container& services);
    template <class T>
    T& Instantiate(std::string_view name, Object& parent, Container& services) {
        Object& object = Instantiate(name, parent, services);
        if (T* found = object.Get<T>()) return *found;
        object.Destroy();
        throw DataErrorOf(name, typeid(T));
    }
    /// Calls Inject of all components again: for objects that come from a pool.
    static void InjectAll(Object& object, Container& services);

    bool Exists(std::string_view name) const;
    /// Reads it now, so that the first instance comes quickly. May be called from a worker's result only.
    void Prepare(std::string_view name);
    /// Makes one without services and hooks, and throws for whatever is wrong in it.
    void Check(std::string_view name);
    std::vector<std::string> Names() const;
    /// Forgets what was read: files changed while the game runs.
    void Reload();

private:
    static void Register(std::string name, const ComponentType& type);
    static std::runtime_error DataErrorOf(std::string_view name, const std::type_info& type);
    const TemplateNode& Load(std::string_view name);
    struct Files;
    World& _world;
    std::unique_ptr<Files> _files;
};
