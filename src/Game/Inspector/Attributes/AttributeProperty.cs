using Rollendra.Game.Ui;

namespace Rollendra.Game.Inspector;

/// <summary>A value of a block as its field sees it. A write that fails shows on the row's label.</summary>
public sealed class AttributeProperty<T>(Func<T> getter, Action<T> setter, bool enabled, T value, ErrorLabel? label)
    : PropertyBinding<T>(getter, WrapSetter(setter, label), enabled, value)
{
    public static Action<T> WrapSetter(Action<T> action, ErrorLabel? label) =>
        label is null ? action : value => label.Try(() => action(value));
}
