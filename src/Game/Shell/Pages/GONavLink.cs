namespace Rollendra.Game.Shell;

/// <summary>A page that is an object of the scene. It is seen exactly while it is the top of the stack.</summary>
public class GONavLink : Component, INavLink
{
    private bool entered;

    public event Action? OnNameChanged;

    /// <summary>What the breadcrumbs call it; without one, the name of its object.</summary>
    public virtual string? AlternativeName { get; set; }

    public override string Name
    {
        get => AlternativeName ?? base.Name;
        set => base.Name = value;
    }

    public virtual void OnEnter()
    {
        entered = true;
        SceneObject.Active = true;
        OnEnterCallback();
    }

    public virtual void OnExit()
    {
        entered = false;
        SceneObject.Active = false;
        OnExitCallback();
    }

    public void NameChanged() => OnNameChanged?.Invoke();

    /// <summary>What the page holds sleeps until it is first entered. A page that wakes only by being entered stays.</summary>
    protected override void Awake() => SceneObject.Active = entered;

    protected virtual void OnEnterCallback() { }

    protected virtual void OnExitCallback() { }
}
