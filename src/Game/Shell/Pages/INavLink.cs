/*
 * Lets NavigationManager stack pages, calling OnEnter again when one is uncovered.
 */
namespace Rollendra.Game.Shell;

/// <summary>A menu page.</summary>
public interface INavLink
{
    string Name { get; }

    void OnEnter();

    void OnExit();

    event Action OnNameChanged;
}
