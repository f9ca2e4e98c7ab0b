using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>Starts, checkpoints, finishes, and other trigger volumes. The origin of each is the middle of its bottom.</summary>
internal static class RaceTemplates
{
    private static readonly (string Id, Func<string, SceneObject> Build)[] all =
    [
        ("Start", MakeStart),
        ("Checkpoint", MakeCheckpoint),
        ("Finish", MakeFinish),
        ("DeathZone", MakeDeathZone),
        ("Trigger", MakeTrigger),
        (Blocks.Block.ContainerTemplate, id => BlockTemplate.Make(id)),
    ];

    public static void Register()
    {
        foreach (var (id, build) in all) TemplateRegistry.Register($"Static/{id}", () => build(id));
    }

    private static SceneObject MakeStart(string id)
    {
        var made = BlockTemplate.MakeVolume(id);
        made.Tag = Tags.StartCheckpoint;
        made.AddComponent<Checkpoint>();
        made.BindFields("start", made.AddComponent<StartCheckpoint>());
        return made.WithMarks<StartMarks>();
    }

    private static SceneObject MakeCheckpoint(string id)
    {
        var made = BlockTemplate.MakeVolume(id);
        made.AddComponent<Checkpoint>();
        return made.WithMarks<CheckpointMarks>();
    }

    private static SceneObject MakeFinish(string id)
    {
        var made = BlockTemplate.MakeVolume(id);
        made.Tag = Tags.EndCheckpoint;
        made.AddComponent<Checkpoint>();
        return made.WithMarks<FinishMarks>();
    }

    private static SceneObject MakeDeathZone(string id)
    {
        var made = BlockTemplate.MakeVolume(id).WithOutline(0xFF3B3B);
        made.AddComponent<DeathZone>();
        return made;
    }

    private static SceneObject MakeTrigger(string id)
    {
        var made = BlockTemplate.MakeVolume(id).WithOutline(0xF23DB6);
        var block = made.AddComponent<TriggerBlock>();
        made.AddComponent<TriggerBlockFragment>().trigger = block;
        return made;
    }

    private static SceneObject WithMarks<T>(this SceneObject made) where T : VolumeMarks, new()
    {
        made.AddComponent<T>().Make();
        made.AddComponent<Blocks.RendererFragment>();
        return made;
    }
}
