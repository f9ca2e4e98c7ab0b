using Rollendra.Engine.Ui;
using Rollendra.Game.Blocks;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>One attribute in the inspector: its label, and a field with a two-way binding to its value.</summary>
public sealed class AttributeRow : Component, IView
{
    /// <summary>Shows the attribute's value in the field again.</summary>
    private Action? updateField;

    private Action? afterTyping;

    /// <summary>Set while the field changes the attribute's value. The binding then updates the field, so the row doesn't.</summary>
    private bool isFieldWriting;

    /// <summary>The attribute's value was set, in this row or elsewhere.</summary>
    public event Action? Changed;

    public IBlockFragment Fragment { get; private set; } = null!;

    /// <summary>The inspected object.</summary>
    public SceneObject Target { get; private set; } = null!;

    public IBlockAttribute Attribute { get; private set; } = null!;

    public ErrorLabel Label { get; private set; } = null!;

    /// <summary>Null if no field can edit this kind of value.</summary>
    public Component? Field { get; private set; }

    /// <summary>The <see cref="AttributeProperty{T}"/> of the field.</summary>
    public object? Property { get; private set; }

    public Type ValueType => Attribute.GetType().GenericTypeArguments[0];

    public object? Value
    {
        get => Attribute.Value;
        set => Attribute.Value = value;
    }

    private bool IsTypedIn =>
        EventSystem.Selected?.GetComponent<TextField>() is { HasKeyboard: true } box && box.Transform.IsChildOf(Transform);

    public static AttributeRow Create(IBlockFragment fragment, SceneObject target, IBlockAttribute attribute)
    {
        var row = View<AttributeRow>().Named("Wrapper");
        row.Fragment = fragment;
        row.Target = target;
        row.Attribute = attribute;
        row.Label.Label.Text = attribute.Name.SplitPascalCase().ToUpperInvariant();
        attribute.OnObjectValueChanged += row.Follow;
        row.Destroyed += _ => attribute.OnObjectValueChanged -= row.Follow;
        return row;
    }

    public bool Has(AttributeModifier flag) => Attribute.Modifier.HasFlag(flag);

    /// <summary>Returns a number that the attribute gives, such as "min" or "max"; null if it gives none.</summary>
    public float? Number(string key) => Attribute.GetParam(key).ToNullableFloat();

    /// <summary>Puts the field below the label, and returns it.</summary>
    public T Show<T>(T field) where T : Component
    {
        Field = this.Add(field);
        if (Attribute.ReadOnly) field.AddCanvasGroup().Interactable = false;
        return field;
    }

    /// <summary>Binds a control to the attribute.</summary>
    /// <param name="get">Returns the value for the control, if it isn't the attribute's own. <paramref name="set"/> writes it back.</param>
    /// <param name="changesInPlace">Whether the control modifies the value object itself. Old and new value then aren't compared.</param>
    public AttributeProperty<T> Bind<T>(IUiBinding<T> control, Func<T>? get = null, Action<T>? set = null, bool changesInPlace = false)
    {
        var property = new AttributeProperty<T>(get ?? (() => (T)Value!), Write, enabled: true, value: default!, Label);
        var guardedControl = new TypingGuard<T>(this, control, property);
        property.BindProperty(guardedControl, skipEquals: changesInPlace, owner: this);
        updateField = property.TriggerUpdate;
        Property = property;
        return property;

        void Write(T value)
        {
            isFieldWriting = true;
            try
            {
                if (set is null) Value = value;
                else set(value);
            }
            finally
            {
                isFieldWriting = false;
            }
        }
    }

    void IView.Build() => this.AsColumn(gap: 4, Label = View<ErrorLabel>());

    protected override void Update()
    {
        if (afterTyping is not { } action || IsTypedIn) return;

        afterTyping = null;
        action();
    }

    private void Follow(object? value)
    {
        Changed?.Invoke();

        // If the change was made in this row's field, the binding updates the field itself.
        if (!isFieldWriting) updateField?.Invoke();
    }

    /// <summary>Keeps a text while it is being typed. Otherwise, someone who types -45 degrees would see 356 after the -4.</summary>
    private sealed class TypingGuard<T> : IUiBinding<T>
    {
        private readonly AttributeRow row;
        private readonly IUiBinding<T> control;
        private readonly PropertyBinding<T> property;
        private bool isReportingEdit;

        public TypingGuard(AttributeRow row, IUiBinding<T> control, PropertyBinding<T> property)
        {
            this.row = row;
            this.control = control;
            this.property = property;
            control.OnValueChanged += Report;
        }

        public event Action<T>? OnValueChanged;

        public T Value
        {
            get => control.Value;
            set
            {
                if (isReportingEdit && row.IsTypedIn) row.afterTyping = ShowStoredValue;
                else control.Value = value;
            }
        }

        private void Report(T value)
        {
            isReportingEdit = true;
            try
            {
                OnValueChanged?.Invoke(value);
            }
            finally
            {
                isReportingEdit = false;
            }
        }

        private void ShowStoredValue()
        {
            if (row.Target.IsAlive && !property.Value.DynamicEquals(control.Value)) property.TriggerUpdate();
        }
    }
}
