namespace Rollendra.Game.Shell;

/// <summary>A menu page that is part of the scene. Its object is active only while it is the topmost open page.</summary>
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

    /// <summary>Deactivates the page until it is entered. If OnEnter() has just activated it, it stays active.</summary>
    protected override void Awake() => SceneObject.Active = entered;

    protected virtual void OnEnterCallback() { }

    protected virtual void OnExitCallback() { }
}
