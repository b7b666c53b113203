/*
 * Looks up the categories of a shop by name and remembers, for each level, which version of the
 * contents was seen. The versions live in NativePreference under keys built from the names, not in
 * the asset itself, which is why the setters can be const.
 */
#include "module/app/studio/shop/ShopCategories.h"

#include <algorithm>

#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.API/catalogue/QuveloKeywords.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/studio/face/BlendShapeLandmarkController.h"

ENGINE_ENUM(ShopCategories::CustomType, NONE, MY, WISH, HOT, NEW, OTHERS, EVENT)
ENGINE_RECORD(PreviewableColor, color, previewColor)
ENGINE_RECORD(ShopCategories::SubCategory, keyword, colors, property, blendShapes, hasDefault,
              isPreset, isDeform, customAnimation, cameraPosition, searchKeywords)
ENGINE_RECORD(ShopCategories::Category, name, onIcon, offIcon, customType, defaultIndex,
              subCategories)
ENGINE_COMPONENT(ShopColors, "ShopColors", isFiveColumns, presets, colors)
ENGINE_COMPONENT(ShopCategories, "ShopCategories", categoryName, showColors, canUndo,
                 cameraPosition, defaultIndex, categories, animatorController)

namespace {

// Kept as texts, since the shell reads them, too.
int64_t ReadVersion(const engine::Key& key) {
    // A text that can't be read as a number counts as 0, the same as nothing seen yet.
    return engine::Text::Read<int64_t>(NativePreference::GetString(key)).value_or(0);
}
void WriteVersion(const engine::Key& key, int64_t version) {
    NativePreference::SetString(key, std::to_string(version));
}

// Each level has its own prefix, so a category and a subcategory both called "hair" don't
// overwrite each other. Within a level the name alone decides: equal names in two shops share one
// entry. Changing a prefix or a name loses what was stored under it.
const engine::HeldKey treeKey("CONTENT.SHOPCATEGORY.VERSION.{0}");
const engine::HeldKey categoryKey("CONTENT.CATEGORY.VERSION.{0}");
const engine::HeldKey creatorsKey("CONTENT.CREATORS.CATEGORY.VERSION.{0}");
const engine::HeldKey subCategoryKey("CONTENT.SUBCATEGORY.VERSION.{0}");

template <typename T>
const T* FindByName(const std::vector<T>& list, std::string T::* name, std::string_view wanted) {
    auto found = std::ranges::find_if(list, [&](const T& each) {
        return engine::Text::Equal(each.*name, wanted, engine::LetterCase::Any);
    });
    // An empty name finds nothing, even if an entry's name is empty. The result points into the
    // list and is valid until that vector changes.
    return wanted.empty() || found == list.end() ? nullptr : &*found;
}

}  // namespace

int64_t ShopCategories::ContentsVersion() const { return ReadVersion(treeKey.Of(categoryName)); }
void ShopCategories::SetContentsVersion(int64_t version) const {
    WriteVersion(treeKey.Of(categoryName), version);
}
int64_t ShopCategories::Category::ContentsVersion() const {
    return ReadVersion(categoryKey.Of(name));
}
void ShopCategories::Category::SetContentsVersion(int64_t version) const {
    WriteVersion(categoryKey.Of(name), version);
}
int64_t ShopCategories::SubCategory::ContentsVersion() const {
    return ReadVersion(subCategoryKey.Of(keyword));
}
void ShopCategories::SubCategory::SetContentsVersion(int64_t version) const {
    WriteVersion(subCategoryKey.Of(keyword), version);
}
std::string ShopCategories::Category::ContentsCreatorsVersion() const {
    // Stays a text from end to end, unlike the other versions, so it needn't be a number.
    return NativePreference::GetString(creatorsKey.Of(name));
}
void ShopCategories::Category::SetContentsCreatorsVersion(const std::string& version) const {
    if (!version.empty()) NativePreference::SetString(creatorsKey.Of(name), version);
}

std::string ShopCategories::Category::DisplayName(const SubCategory& sub) const {
    // A subcategory named like its category stands for the whole of it: "hair" within "hair" is
    // labelled with the text for "all". This comparison minds letter case, while GetCategory
    // doesn't.
    return QuveloKeywords::Get(sub.keyword == name ? "all" : sub.keyword);
}

ShopCategories::Found ShopCategories::GetCategory(std::string_view main,
                                                  std::string_view sub) const {
    const Category* category = FindByName(categories, &Category::name, main);
    if (!category) return {};
    // An unknown subcategory leaves just that pointer null. Found still converts to true then, so
    // callers must check subCategory separately.
    return {category, FindByName(category->subCategories, &SubCategory::keyword, sub)};
}
