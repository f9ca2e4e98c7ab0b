/*
 * Fills the template registry by calling the Register method of one template class after another,
 * at most once however often it is called.
 */
namespace Rollendra.Game.Templates;

/// <summary>Registers all templates of blocks, balls and other scene objects in the <see cref="TemplateRegistry"/>.</summary>
public static class AllTemplates
{
    private static bool registered;

    public static void Register()
    {
        if (registered) return;
        // Set before the work starts, so a call made during registration returns at once.
        registered = true;
        TemplateMaterials.Register();
        TrackTemplates.Register();
        RaceTemplates.Register();
        ZoneTemplates.Register();
        SceneryTemplates.Register();
        SecretTemplates.Register();
        MachineTemplates.Register();
        ThemeTemplates.Register();
        LevelSceneTemplates.Register();
        // Covers the skins too, since BallTemplates itself calls SkinTemplates.Register.
        BallTemplates.Register();
        BumperTemplates.Register();
        CatapultTemplate.Register();
        BlockerTemplates.Register();
        HunterTemplates.Register();
    }
}
