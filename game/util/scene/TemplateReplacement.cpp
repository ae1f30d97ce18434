/*
 * Binds the two fields to "childName" and "template", the latter stored in model.
 */
#include "game/util/scene/TemplateReplacement.h"

ENGINE_MEMBERS(TemplateReplacement) {
    members.Field("childName", &TemplateReplacement::childName);
    members.Field("template", &TemplateReplacement::model);
}
