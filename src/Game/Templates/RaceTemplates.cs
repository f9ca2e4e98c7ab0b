/*
 * Registers the trigger volumes of a race and the plain container block from one table. The
 * volumes start from BlockTemplate.MakeVolume and get components that define their role; start,
 * checkpoint and finish also get visible marks through WithMarks, while the death zone and the
 * trigger have a coloured outline.
 */
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>Templates of the start, checkpoint, finish and other trigger volumes. Their origin is in the centre of the bottom.</summary>
internal static class RaceTemplates
{
    /// <summary>
    /// The id serves twice: "Start" becomes the key "Static/Start" and is also the argument of
    /// MakeStart. A new volume needs only a builder and an entry here.
    /// </summary>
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
        var block = BlockTemplate.MakeVolume(id);
        block.Tag = Tags.StartCheckpoint;
        block.AddComponent<Checkpoint>();
        block.BindFields("start", block.AddComponent<StartCheckpoint>());
        return block.WithMarks<StartMarks>();
    }

    private static SceneObject MakeCheckpoint(string id)
    {
        var block = BlockTemplate.MakeVolume(id);
        block.AddComponent<Checkpoint>();
        return block.WithMarks<CheckpointMarks>();
    }

    /// <summary>
    /// Differs from a checkpoint in its tag and its marks; both carry the Checkpoint component.
    /// </summary>
    private static SceneObject MakeFinish(string id)
    {
        var block = BlockTemplate.MakeVolume(id);
        block.Tag = Tags.EndCheckpoint;
        block.AddComponent<Checkpoint>();
        return block.WithMarks<FinishMarks>();
    }

    private static SceneObject MakeDeathZone(string id)
    {
        var block = BlockTemplate.MakeVolume(id).WithOutline(0xFF3B3B);
        block.AddComponent<DeathZone>();
        return block;
    }

    private static SceneObject MakeTrigger(string id)
    {
        var item = BlockTemplate.MakeVolume(id).WithOutline(0xF23DB6);
        var block = item.AddComponent<TriggerBlock>();
        // The fragment gets a reference to the block that was added just before.
        item.AddComponent<TriggerBlockFragment>().trigger = block;
        return item;
    }

    /// <summary>Adds the visible parts of a trigger volume, such as the arch of a checkpoint.</summary>
    private static SceneObject WithMarks<T>(this SceneObject root) where T : VolumeMarks, new()
    {
        // Make runs first, so the visible parts exist when the RendererFragment is added.
        root.AddComponent<T>().Make();
        root.AddComponent<Blocks.RendererFragment>();
        return root;
    }
}
