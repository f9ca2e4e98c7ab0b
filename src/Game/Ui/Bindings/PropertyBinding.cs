namespace Rollendra.Game.Ui;

/// <summary>
/// The model's side of a value. Controls that are bound to it show every change, and their changes are written to it. Writing an equal
/// value announces it again; callers rely on that.
/// </summary>
/// <param name="getter">Read anew each time; without it the stored value counts.</param>
public class PropertyBinding<T>(Func<T>? getter = null, Action<T>? setter = null, bool enabled = true, T value = default!)
{
    private readonly List<Bond> bonds = [];
    private Action<T>? handlers;
    private T stored = value;

    /// <summary>A handler that is added later is called before the earlier ones: lists get their rows before their selection.</summary>
    public event Action<T> OnValueChanged
    {
        add => handlers = value + handlers;
        remove => handlers -= value;
    }

    /// <summary>Off: writing changes nothing.</summary>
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

    /// <summary>Announces the value without writing it.</summary>
    public void TriggerUpdate() => handlers?.Invoke(Value);

    /// <summary>Hears every announcement for as long as the owner lives.</summary>
    public void Subscribe(EngineObject owner, Action<T> handler)
    {
        OnValueChanged += handler;
        owner.Destroyed += _ => OnValueChanged -= handler;
    }

    /// <summary>Writes this value again whenever the other one announces itself.</summary>
    /// <param name="owner">The screen or manager whose property this is; none only when both properties end together.</param>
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

    /// <summary>Shows the value in the control at once and joins the two both ways.</summary>
    /// <param name="skipEquals">Writes every report of the control, also when it equals the value.</param>
    /// <param name="owner">The binding ends with it; controls that are components need none.</param>
    public void BindProperty(IUiBinding<T> ui, bool skipEquals = false, EngineObject? owner = null) =>
        bonds.Add(new Bond(this, ui, skipEquals, owner ?? ui as EngineObject ?? (ui as IOwnedBinding)?.Owner));

    public void RemoveBinding(IUiBinding<T> ui)
    {
        if (bonds.Find(bond => ReferenceEquals(bond.Control, ui)) is { } found) found.End();
    }

    /// <summary>Keeps one control and the property alike.</summary>
    private sealed class Bond
    {
        private readonly PropertyBinding<T> property;
        private readonly bool skipEquals;
        private readonly EngineObject? owner;
        private int pushes;
        private T pushed = default!;

        public Bond(PropertyBinding<T> property, IUiBinding<T> control, bool skipEquals, EngineObject? owner)
        {
            this.property = property;
            this.skipEquals = skipEquals;
            this.owner = owner;
            Control = control;

            // What the control makes of its first value is not the user's doing and must not reach the model.
            control.Value = property.Value;
            control.OnValueChanged += Report;
            property.OnValueChanged += Push;
            if (owner is not null) owner.Destroyed += EndWith;
        }

        public IUiBinding<T> Control { get; }

        public void End()
        {
            property.OnValueChanged -= Push;
            Control.OnValueChanged -= Report;
            if (owner is not null) owner.Destroyed -= EndWith;
            property.bonds.Remove(this);
        }

        private void EndWith(EngineObject gone) => End();

        private void Push(T value)
        {
            if (owner is { IsAlive: false })
            {
                End();
                return;
            }

            pushes++;
            pushed = value;
            try
            {
                Control.Value = value;
            }
            finally
            {
                pushes--;
            }
        }

        /// <summary>Some controls announce also what code sets; that echo would never end.</summary>
        private void Report(T value)
        {
            if (pushes > 0 && pushed.DynamicEquals(value)) return;
            if (skipEquals || !property.Value.DynamicEquals(value)) property.Value = value;
        }
    }
}
