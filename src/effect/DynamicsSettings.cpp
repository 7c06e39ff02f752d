/*
 * One routine both loads and saves, as the context says, so each key and its default stand only
 * once.
 */
#include "effect/DynamicsSettings.h"

void DynamicsSettings::Store(const EkStoreContext& context) {
    detector.Store(context);
    context.Flag(u"EnabledCustomShape", customShape, false);
    context.Flag(u"Expander1", expander1, false);
    context.Flag(u"Expander2", expander2, false);
    context.Name(u"AttackMode", attackShape, EkAttackReleaseMode::Fast);
    // Documents without this key mean Slow, unlike a new instance.
    context.Name(u"ReleaseMode", releaseShape, EkAttackReleaseMode::Slow);
    // Saving writes the item in any case; loading a document without it skips StoreShapes.
    if (context.saving || context.element.FindSubItem(u"CustomShapes"))
        detector.StoreShapes(context.Item(u"CustomShapes"));
}
