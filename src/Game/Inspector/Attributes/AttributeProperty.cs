using Rollendra.Game.Ui;

namespace Rollendra.Game.Inspector;

/// <summary>A block's value, for binding a field to it. If writing the value fails, the row's label shows the error.</summary>
public sealed class AttributeProperty<T>(Func<T> getter, Action<T> setter, bool enabled, T value, ErrorLabel? label)
    : PropertyBinding<T>(getter, WrapSetter(setter, label), enabled, value)
{
    public static Action<T> WrapSetter(Action<T> action, ErrorLabel? label) =>
        label is null ? action : value => label.RunAndShowError(() => action(value));
}
