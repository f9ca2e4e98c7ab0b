namespace Rollendra.Game.Ui;

/// <summary>
/// An observable value that can be bound to controls in both directions. Setting it to an equal value raises the event, too; callers rely
/// on that.
/// </summary>
/// <param name="getter">Called whenever the value is read. If null, the value that was set last is returned.</param>
public class PropertyBinding<T>(Func<T>? getter = null, Action<T>? setter = null, bool enabled = true, T value = default!)
{
    private readonly List<ControlBinding> controlBindings = [];
    private Action<T>? handlers;
    private T stored = value;

    /// <summary>Calls the newest handler first: lists, which are bound late, get their rows before their selection is updated.</summary>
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

    /// <summary>Refreshes this property whenever the other one raises its event.</summary>
    /// <param name="owner">The screen or manager with this property. May be null only if it lives as long as the other property.</param>
    public void DependsOn<U>(PropertyBinding<U> other, EngineObject? owner)
    {
        if (owner is null) other.OnValueChanged += Refresh;
        else other.Subscribe(owner, Refresh);

        void Refresh(U changed)
        {
            try
            {
                // Looks redundant, but calls the getter and the setter, and updates all bound controls.
                Value = Value;
            }
            catch (Exception error)
            {
                EngineLog.Exception(error, owner);
            }
        }
    }

    /// <summary>Shows the value in a control, and keeps both in sync from then on.</summary>
    /// <param name="skipEquals">Skips the equality check: sets every value that the control reports, even if it hasn't changed.</param>
    /// <param name="owner">The binding ends when this object is destroyed. Not needed for controls that are components.</param>
    public void BindProperty(IUiBinding<T> ui, bool skipEquals = false, EngineObject? owner = null) =>
        controlBindings.Add(new ControlBinding(this, ui, skipEquals, owner ?? ui as EngineObject ?? (ui as IOwnedBinding)?.Owner));

    public void RemoveBinding(IUiBinding<T> ui)
    {
        if (controlBindings.Find(binding => ReferenceEquals(binding.Control, ui)) is { } found) found.End();
    }

    /// <summary>Keeps a control and the property in sync.</summary>
    private sealed class ControlBinding
    {
        private readonly PropertyBinding<T> property;
        private readonly bool skipEquals;
        private readonly EngineObject? owner;

        /// <summary>Number of running <see cref="UpdateControl"/> calls. They are nested if the control sets the property again.</summary>
        private int runningUpdates;

        /// <summary>The value that was last written to the control.</summary>
        private T writtenValue = default!;

        public ControlBinding(PropertyBinding<T> property, IUiBinding<T> control, bool skipEquals, EngineObject? owner)
        {
            this.property = property;
            this.skipEquals = skipEquals;
            this.owner = owner;
            Control = control;

            // Set the value before subscribing: if the control adjusts it, for example to its limits, the property must not change.
            control.Value = property.Value;
            control.OnValueChanged += UpdateProperty;
            property.OnValueChanged += UpdateControl;
            if (owner is not null) owner.Destroyed += OnOwnerDestroyed;
        }

        public IUiBinding<T> Control { get; }

        public void End()
        {
            property.OnValueChanged -= UpdateControl;
            Control.OnValueChanged -= UpdateProperty;
            if (owner is not null) owner.Destroyed -= OnOwnerDestroyed;
            property.controlBindings.Remove(this);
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

            // UpdateProperty() uses these fields to ignore the event that the control may raise.
            runningUpdates++;
            writtenValue = value;
            try
            {
                Control.Value = value;
            }
            finally
            {
                runningUpdates--;
            }
        }

        /// <summary>Sets the property to the value that the control reports.</summary>
        private void UpdateProperty(T value)
        {
            // Some controls raise their event even when code sets their value. Without this check, the two would update each other forever.
            var isOwnUpdate = runningUpdates > 0 && writtenValue.DynamicEquals(value);
            if (isOwnUpdate) return;
            if (skipEquals || !property.Value.DynamicEquals(value)) property.Value = value;
        }
    }
}
