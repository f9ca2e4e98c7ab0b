using Rollendra.Engine.Graphics;
using Rollendra.Game.Data;
using Rollendra.Game.Race;

namespace Rollendra.Game.Shell;

/// <summary>Gives the level behind the menu the colours of the level that the player will play next in the built-in campaign.</summary>
public sealed class RepaintMenu : Component
{
    /// <summary>The original colours and textures, which OnDestroy() restores.</summary>
    private readonly Stack<(Material Material, Color Color, Texture? Texture)> originals = [];

    protected override void Awake() => GameManager.Instance!.OnLevelOpened += Paint;

    /// <summary>Runs before the level is built, because some blocks read the colours of their materials only once.</summary>
    private void Paint()
    {
        var game = GameManager.Instance!;
        if (!game.LevelData.SyncColor || FindNextLevel() is not { } nextLevel) return;

        game.OnLevelLoadedAutoTrigger += _ => CameraManager.Instance!.Background = nextLevel.BackgroundColor;
        var menuMaterials = game.LevelData.ResourceManager!.MaterialProvider.Materials;
        foreach (var source in nextLevel.ResourceManager!.MaterialProvider.Materials)
        {
            // InvariantIgnore ignores upper and lower case.
            if (menuMaterials.Find(material => material.Name.InvariantIgnore(source.Name)) is not { } painted) continue;
            originals.Push((painted, painted.Color, painted.MainTexture));
            painted.Color = source.Color;

            // The texture of a floor can contain its colour.
            if (source.Name.Contains("floor", StringComparison.OrdinalIgnoreCase)) painted.MainTexture = source.MainTexture;
        }
    }

    /// <summary>Restores the materials. They outlive the scene, and the editor must show them unchanged.</summary>
    protected override void OnDestroy()
    {
        foreach (var (material, color, texture) in originals)
        {
            material.Color = color;
            material.MainTexture = texture;
        }
    }

    /// <summary>Returns the next level of the built-in campaign, or its last one if all levels are finished.</summary>
    private static Level? FindNextLevel()
    {
        if (Context.Instance.LevelManager.Campaings.FirstOrDefault(campaign => campaign.Original) is not { } campaign) return null;
        return Context.Instance.GameProgressManager.For(campaign).ContinueLevel?.Level ?? campaign.ChapterLevels.LastOrDefault()?.Level;
    }
}
