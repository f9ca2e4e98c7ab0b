namespace Rollendra.Game.Ui;

/// <summary>Presents a binding as one of another type.</summary>
public static class BindingExtensions
{
    public static IUiBinding<B> Filter<A, B>(this IUiBinding<A> binding, Func<A, B> getter, Func<B, A> setter) =>
        new View<A, B>(binding, getter, setter);

    /// <summary>Presents a sequence of objects as one of type T. Null reads as an empty sequence.</summary>
    public static IUiBinding<IEnumerable<T>> Cast<T>(this IUiBinding<IEnumerable<object>> binding) =>
        binding.Filter<IEnumerable<object>, IEnumerable<T>>(
            values => values is null ? [] : values.Cast<T>().ToList(),
            values => values is null ? [] : values.Cast<object>().ToList());

    /// <summary>Presents an object as type T. Null or an object of another type reads as the default of T.</summary>
    public static IUiBinding<T> Typed<T>(this IUiBinding<object?> binding) =>
        binding.Filter<object?, T>(value => value is T typed ? typed : default!, value => value);

    public static IUiBinding<IEnumerable<T>> Typed<T>(this IUiBinding<IEnumerable<object?>> binding) =>
        ((IUiBinding<IEnumerable<object>>)binding!).Cast<T>();

    public static IUiBinding<int> ToInt(this IUiBinding<float> binding) =>
        binding.Filter(value => (int)MathF.Round(value), value => (float)value);

    /// <summary>Offers all values of an enumeration in a control and binds a new property to the chosen one.</summary>
    /// <param name="existing">If given, this property is bound instead of a new one.</param>
    public static PropertyBinding<T> EnumBind<T>(this ListView list, PropertyBinding<T>? existing = null) where T : struct, Enum =>
        EnumBind(list.As<T>().List, list.As<T>().Value, existing ?? new PropertyBinding<T>());

    public static PropertyBinding<T> EnumBind<T>(this Combobox box, PropertyBinding<T>? existing = null) where T : struct, Enum =>
        EnumBind(box.As<T>().List, box.As<T>().Selected, existing ?? new PropertyBinding<T>());

    /// <summary>Offers all values of an enumeration in any control that has a list and reports the chosen value.</summary>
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
        /// For each handler, the one that was added to the inner binding in its place. It's a stack, because a handler can be added several
        /// times.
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
                void PassOn(A changed) => value(getter(changed));
                if (!innerHandlers.TryGetValue(value, out var handlers)) innerHandlers[value] = handlers = new Stack<Action<A>>();
                handlers.Push(PassOn);
                inner.OnValueChanged += PassOn;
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
