#pragma once
#include "power/equipment/Equipment.h"

class EquipmentService;
class QuestCountersEvents;

// Items become better only by merging: a base and some ingredients turn into one item of the next rarity. What came
// from a sub-tier merge can be taken apart again.

/// One place for an ingredient: a certain item, or anything of a rarity that is of the base's kind.
struct RecipeRequirement {
    std::string RequirementType, RequirementId;
    FIELDS(RequirementType, RequirementId)
    bool IsItem() const { return RequirementType == "item"; }
    bool IsRarity() const { return RequirementType == "rarity"; }
    Rarity GetRarity() const { return Parse<Rarity>(RequirementId).value_or(Rarity::Common); }
    bool operator==(const RecipeRequirement&) const = default;
};
struct ItemRecipeData {
    std::string BaseId, ResultId;
    std::vector<RecipeRequirement> Requirements;
};
/// In the order of the tables; an item is the base of one recipe at most.
std::vector<ItemRecipeData> LoadItemRecipes();

/// Something that the player could put into a recipe: an item, or a token in its place.
struct MergeIngredient {
    explicit MergeIngredient(ItemRef item) : Item(std::move(item)) {}
    explicit MergeIngredient(MergeTokenRef token) : MergeToken(std::move(token)) {}
    ItemRef Item;
    MergeTokenRef MergeToken;
    bool IsAssignedToRecipe = false;
    bool IsItem() const { return Item != nullptr; }
    Rarity GetIngredientRarity() const { return Item ? Item->Rarity : MergeToken->Rarity; }
    const std::string& GetIngredientType() const { return Item ? Item->Type : MergeToken->Type; }
};
using IngredientRef = std::shared_ptr<MergeIngredient>;

/// A merge that is being put together.
class ItemRecipe {
public:
    const IngredientRef& BaseItem() const { return _baseItem; }
    const IngredientRef& ResultItem() const { return _resultItem; }
    /// One place for each requirement; null while it is empty.
    const std::vector<IngredientRef>& RequiredItems() const { return _requiredItems; }
    const ItemRecipeData* RecipeData() const { return _recipeData; }

    /// The recipe must outlive this.
    void AddRecipeData(const ItemRecipeData& recipe);
    void RemoveRecipeData();
    void AddBaseIngredient(IngredientRef ingredient) { Put(_baseItem, std::move(ingredient)); }
    void AddResultItem(IngredientRef ingredient) { Put(_resultItem, std::move(ingredient)); }
    void RemoveBaseItem() { Put(_baseItem, nullptr); }
    void RemoveResultItem() { Put(_resultItem, nullptr); }
    /// Into the first empty place that takes it, if there is one.
    void AddRequiredIngredient(const IngredientRef& ingredient);
    void RemoveRequiredIngredient(const IngredientRef& ingredient);
    void Clear();

    bool Requires(const MergeIngredient& ingredient, size_t index) const;
    /// Whether an empty place would take it.
    bool RequiresIngredientsOf(const MergeIngredient& ingredient) const { return FindPlace(ingredient).has_value(); }
    bool HasRequiredIngredient(const IngredientRef& ingredient) const;
    bool IsComplete() const;

private:
    static void Put(IngredientRef& place, IngredientRef ingredient);
    std::optional<size_t> FindPlace(const MergeIngredient& ingredient) const;
    IngredientRef _baseItem, _resultItem;
    std::vector<IngredientRef> _requiredItems;
    const ItemRecipeData* _recipeData = nullptr;
};

/// What comes back when an item is taken apart.
struct UnmergeResult {
    ItemRef BaseItem;
    std::vector<MergeIngredient> Ingredients;
};

class EquipmentMergeService {
public:
    using Items = std::vector<ItemRef>;
    EquipmentMergeService(EquipmentService& equipment, QuestCountersEvents& counters, EquipmentEvents& events)
        : _equipment(equipment), _counters(counters), _events(events) {}
    void Initialize() { _itemRecipes = LoadItemRecipes(); }

    /// The recipe that begins with this item; null when there is none.
    const ItemRecipeData* GetItemRecipe(std::string_view itemId) const;
    const ItemRecipeData* GetItemRecipeWithResult(std::string_view itemId) const;
    bool HasRecipe(std::string_view itemId) const { return GetItemRecipe(itemId) != nullptr; }

    /// From these items, or from the player's tokens alone: a mixture is left to the merge screen.
    bool CanMerge(const ItemRef& baseItem, const Items& items) const;
    /// Whether the player should look: nothing that he wears would be used up for something else.
    bool CanMergeAny(const Items& items) const;
    /// An incomplete recipe, or one with something that the player no longer owns, is refused with a line in the log.
    void MergeItems(const ItemRecipe& recipe);

    bool CanUnmerge(const Item& item) const { return CanUnmerge(GetItemRecipeWithResult(item.Id)); }
    UnmergeResult GetUnmergeResult(const ItemRef& item) const;
    void UnmergeItem(const ItemRef& item);

    // Every merge that takes nothing but equal items, below Epic, or for modules below Mythic. The results are
    // returned, and not merged again.
    bool CanAutoMergeEquipment() const { return CanAutoMerge(GetAutoMergeableEquipment()); }
    bool CanAutoMergePowerModules() const { return CanAutoMerge(GetAutoMergeablePowerModules()); }
    Items MergeAutoMergeEquipment() { return AutoMerge(GetAutoMergeableEquipment()); }
    Items MergeAutoMergePowerModules() { return AutoMerge(GetAutoMergeablePowerModules()); }

private:
    bool CanUnmerge(const ItemRecipeData* recipe) const;
    Items GetAutoMergeableEquipment() const;
    Items GetAutoMergeablePowerModules() const;
    bool CanAutoMerge(const Items& items) const;
    Items AutoMerge(const Items& items);
    bool MergeItemsSilently(const ItemRecipe& recipe);
    /// The result takes the place of what it was made from, and nothing that was used up fights on.
    void TakeSlots(const Items& used, const ItemRef& result);
    EquipmentService& _equipment;
    QuestCountersEvents& _counters;
    EquipmentEvents& _events;
    std::vector<ItemRecipeData> _itemRecipes;
};
