namespace Rollendra.Game.Shell;

/// <summary>A page that is an object of the scene. It is only seen while it is on top of the open pages.</summary>
public class GONavLink : Component, INavLink
{
    private bool entered;

    public event Action? OnNameChanged;

    /// <summary>The page's name in the breadcrumbs. If null, the name of its object is used.</summary>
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

    /// <summary>Deactivates the page, so that its contents wake only when it is entered. If entering woke it, it stays active.</summary>
    protected override void Awake() => SceneObject.Active = entered;

    protected virtual void OnEnterCallback() { }

    protected virtual void OnExitCallback() { }
}
