using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>Starts, checkpoints, finishes, and other trigger volumes. The origin of each is the middle of its bottom.</summary>
internal static class RaceTemplates
{
    private static readonly (string Id, Func<string, SceneObject> Build)[] all =
    [
        ("Start", Start),
        ("Checkpoint", Checkpoint),
        ("Finish", Finish),
        ("DeathZone", DeathZone),
        ("Trigger", Trigger),
        (Blocks.Block.ContainerTemplate, id => BlockTemplate.Make(id)),
    ];

    public static void Register()
    {
        foreach (var (id, build) in all) TemplateRegistry.Register($"Static/{id}", () => build(id));
    }

    private static SceneObject Start(string id)
    {
        var made = BlockTemplate.MakeVolume(id);
        made.Tag = Tags.StartCheckpoint;
        made.AddComponent<Checkpoint>();
        made.Bind("start", made.AddComponent<StartCheckpoint>());
        return made.Marked<StartMarks>();
    }

    private static SceneObject Checkpoint(string id)
    {
        var made = BlockTemplate.MakeVolume(id);
        made.AddComponent<Checkpoint>();
        return made.Marked<CheckpointMarks>();
    }

    private static SceneObject Finish(string id)
    {
        var made = BlockTemplate.MakeVolume(id);
        made.Tag = Tags.EndCheckpoint;
        made.AddComponent<Checkpoint>();
        return made.Marked<FinishMarks>();
    }

    private static SceneObject DeathZone(string id)
    {
        var made = BlockTemplate.MakeVolume(id).Outlined(0xFF3B3B);
        made.AddComponent<DeathZone>();
        return made;
    }

    private static SceneObject Trigger(string id)
    {
        var made = BlockTemplate.MakeVolume(id).Outlined(0xF23DB6);
        var block = made.AddComponent<TriggerBlock>();
        made.AddComponent<TriggerBlockFragment>().trigger = block;
        return made;
    }

    private static SceneObject Marked<T>(this SceneObject made) where T : VolumeMarks, new()
    {
        made.AddComponent<T>().Make();
        made.AddComponent<Blocks.RendererFragment>();
        return made;
    }
}
