namespace Rollendra.Game.Shell;

/// <summary>Leads from page to page on the way to a level.</summary>
public sealed class LevelChooser : Component
{
    /// <summary>Given by the scene; without it nothing leads to the workshop.</summary>
    public GONavLink? workshop;

    public static LevelChooser Create(GameNavigation frame) => frame.SceneObject.AddComponent<LevelChooser>();

    public void GoToCampaigns(bool silent) { }

    public void GoToWorkshop(bool silent) => NavigationManager.Instance.Go(workshop!, silent);

    public void GoToPath(string path) { }
}
