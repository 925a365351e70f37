/*
 * Exposes the simple view's four switching methods by their names.
 */
#include "app/core/views/BaseView.h"

namespace App {

EXPOSE(BaseView, Component, SetActive, Show, Hide)

}
