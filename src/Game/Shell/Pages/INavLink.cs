namespace Rollendra.Game.Shell;

/// <summary>A page of a menu.</summary>
public interface INavLink
{
    string Name { get; }

    void OnEnter();

    void OnExit();

    event Action OnNameChanged;
}
