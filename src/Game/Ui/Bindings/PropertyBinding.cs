namespace Rollendra.Game.Ui;

/// <summary>
/// The model's side of a value. Controls that are bound to it show every change, and their changes are written to it. Writing an equal
/// value raises the event again; callers rely on that.
/// </summary>
/// <param name="getter">Called whenever the value is read. If null, the value that was written last is returned.</param>
public class PropertyBinding<T>(Func<T>? getter = null, Action<T>? setter = null, bool enabled = true, T value = default!)
{
    private readonly List<Bond> bonds = [];
    private Action<T>? handlers;
    private T stored = value;

    /// <summary>Calls the newest handler first, so that a list gets its rows before its selection.</summary>
    public event Action<T> OnValueChanged
    {
        add => handlers = value + handlers;
        remove => handlers -= value;
    }

    /// <summary>If false, writing the value has no effect.</summary>
    public bool Enabled { get; set; } = enabled;

    public T Value
    {
        get => getter != null ? getter() : stored;
        set
        {
            if (!Enabled) return;
            stored = value;
            setter?.Invoke(value);
            TriggerUpdate();
        }
    }

    /// <summary>Raises the event without writing the value.</summary>
    public void TriggerUpdate() => handlers?.Invoke(Value);

    /// <summary>Adds an event handler and removes it when the owner is destroyed.</summary>
    public void Subscribe(EngineObject owner, Action<T> handler)
    {
        OnValueChanged += handler;
        owner.Destroyed += _ => OnValueChanged -= handler;
    }

    /// <summary>Writes this property's own value again whenever the other property raises its event.</summary>
    /// <param name="owner">The screen or manager that this property belongs to. May be null only if both properties end together.</param>
    public void DependsOn<U>(PropertyBinding<U> other, EngineObject? owner)
    {
        if (owner is null) other.OnValueChanged += Follow;
        else other.Subscribe(owner, Follow);

        void Follow(U changed)
        {
            try
            {
                Value = Value;
            }
            catch (Exception error)
            {
                EngineLog.Exception(error, owner);
            }
        }
    }

    /// <summary>Shows the value in the control at once, and passes on later changes in both directions.</summary>
    /// <param name="skipEquals">Whether to write every value that the control reports, even if it equals the present one.</param>
    /// <param name="owner">The binding ends when this object is destroyed. Not needed for controls that are components.</param>
    public void BindProperty(IUiBinding<T> ui, bool skipEquals = false, EngineObject? owner = null) =>
        bonds.Add(new Bond(this, ui, skipEquals, owner ?? ui as EngineObject ?? (ui as IOwnedBinding)?.Owner));

    public void RemoveBinding(IUiBinding<T> ui)
    {
        if (bonds.Find(bond => ReferenceEquals(bond.Control, ui)) is { } found) found.End();
    }

    /// <summary>Keeps a control and the property in sync.</summary>
    private sealed class Bond
    {
        private readonly PropertyBinding<T> property;
        private readonly bool skipEquals;
        private readonly EngineObject? owner;

        /// <summary>Counted, because setting the control's value may set the property again.</summary>
        private int updatesUnderway;
        private T valueBeingSet = default!;

        public Bond(PropertyBinding<T> property, IUiBinding<T> control, bool skipEquals, EngineObject? owner)
        {
            this.property = property;
            this.skipEquals = skipEquals;
            this.owner = owner;
            Control = control;

            // Set before listening: if the control adjusts its first value, this isn't the user's change and must not be written.
            control.Value = property.Value;
            control.OnValueChanged += TakeFromControl;
            property.OnValueChanged += UpdateControl;
            if (owner is not null) owner.Destroyed += OnOwnerDestroyed;
        }

        public IUiBinding<T> Control { get; }

        public void End()
        {
            property.OnValueChanged -= UpdateControl;
            Control.OnValueChanged -= TakeFromControl;
            if (owner is not null) owner.Destroyed -= OnOwnerDestroyed;
            property.bonds.Remove(this);
        }

        private void OnOwnerDestroyed(EngineObject destroyed) => End();

        /// <summary>Shows a new value of the property in the control.</summary>
        private void UpdateControl(T value)
        {
            if (owner is { IsAlive: false })
            {
                End();
                return;
            }

            updatesUnderway++;
            valueBeingSet = value;
            try
            {
                Control.Value = value;
            }
            finally
            {
                updatesUnderway--;
            }
        }

        /// <summary>Some controls raise their event even when code sets their value. That is ignored, or it would never end.</summary>
        private void TakeFromControl(T value)
        {
            var isOwnUpdate = updatesUnderway > 0 && valueBeingSet.DynamicEquals(value);
            if (isOwnUpdate) return;
            if (skipEquals || !property.Value.DynamicEquals(value)) property.Value = value;
        }
    }
}
