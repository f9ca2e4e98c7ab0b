namespace Rollendra.Game.Ui;

/// <summary>Converts bindings to other value types, and binds properties to lists of enum values.</summary>
public static class BindingExtensions
{
    /// <summary>Wraps a binding and converts its value: with the getter when it is read, with the setter when it is written.</summary>
    public static IUiBinding<B> Filter<A, B>(this IUiBinding<A> binding, Func<A, B> getter, Func<B, A> setter) =>
        new View<A, B>(binding, getter, setter);

    /// <summary>Wraps a binding of objects as a binding of items of type T. Null is converted to an empty sequence.</summary>
    public static IUiBinding<IEnumerable<T>> Cast<T>(this IUiBinding<IEnumerable<object>> binding) =>
        binding.Filter<IEnumerable<object>, IEnumerable<T>>(
            getter: values => values is null ? [] : values.Cast<T>().ToList(),
            setter: values => values is null ? [] : values.Cast<object>().ToList());

    /// <summary>Wraps a binding of an object as a binding of type T. Null and objects of other types are converted to default(T).</summary>
    public static IUiBinding<T> Typed<T>(this IUiBinding<object?> binding) =>
        binding.Filter<object?, T>(getter: value => value is T typed ? typed : default!, setter: value => value);

    public static IUiBinding<IEnumerable<T>> Typed<T>(this IUiBinding<IEnumerable<object?>> binding) =>
        ((IUiBinding<IEnumerable<object>>)binding!).Cast<T>();

    public static IUiBinding<int> ToInt(this IUiBinding<float> binding) =>
        binding.Filter(getter: value => (int)MathF.Round(value), setter: value => (float)value);

    /// <summary>Fills the list with all values of an enum, and returns a property that is bound to the chosen one.</summary>
    /// <param name="existing">The property to bind. If null, a new one is created.</param>
    public static PropertyBinding<T> EnumBind<T>(this ListView list, PropertyBinding<T>? existing = null) where T : struct, Enum =>
        EnumBind(list.As<T>().List, list.As<T>().Value, existing ?? new PropertyBinding<T>());

    public static PropertyBinding<T> EnumBind<T>(this Combobox box, PropertyBinding<T>? existing = null) where T : struct, Enum =>
        EnumBind(box.As<T>().List, box.As<T>().Selected, existing ?? new PropertyBinding<T>());

    /// <summary>Fills a control's list with all values of an enum, and binds the property to the control's chosen value.</summary>
    public static PropertyBinding<T> EnumBind<T>(IUiBinding<IEnumerable<T>> list, IUiBinding<T> selected, PropertyBinding<T> property)
        where T : struct, Enum
    {
        list.Value = Utils.GetEnumValues<T>().ToList();
        property.BindProperty(selected);
        return property;
    }

    private sealed class View<A, B>(IUiBinding<A> inner, Func<A, B> getter, Func<B, A> setter) : IUiBinding<B>, IOwnedBinding
    {
        /// <summary>
        /// For each handler of this binding, the handlers of the inner binding that convert the value and call it. There are several if it
        /// was added several times.
        /// </summary>
        private readonly Dictionary<Action<B>, Stack<Action<A>>> innerHandlers = [];

        public EngineObject? Owner => inner as EngineObject ?? (inner as IOwnedBinding)?.Owner;

        public B Value
        {
            get => getter(inner.Value);
            set => inner.Value = setter(value);
        }

        public event Action<B> OnValueChanged
        {
            add
            {
                void ConvertAndInvoke(A changed) => value(getter(changed));
                if (!innerHandlers.TryGetValue(value, out var handlers)) innerHandlers[value] = handlers = new Stack<Action<A>>();
                handlers.Push(ConvertAndInvoke);
                inner.OnValueChanged += ConvertAndInvoke;
            }
            remove
            {
                if (!innerHandlers.TryGetValue(value, out var handlers)) return;
                inner.OnValueChanged -= handlers.Pop();
                if (handlers.Count == 0) innerHandlers.Remove(value);
            }
        }
    }
}
