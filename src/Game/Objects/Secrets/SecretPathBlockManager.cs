namespace Rollendra.Game.Objects;

/// <summary>Makes all steps of a secret path solid while a ball is on any of them, and otherwise only the first.</summary>
public sealed class SecretPathBlockManager : Component
{
    /// <summary>The steps that balls touch.</summary>
    private readonly HashSet<SecretPathBlock> touchingTriggers = [];

    /// <summary>Prepares the steps, and listens for balls that enter and leave them.</summary>
    public void Setup(List<SecretPathBlock> blocks)
    {
        foreach (var block in blocks)
        {
            block.Enabled = true;
            block.Enter += touchedBlock =>
            {
                touchingTriggers.Add(touchedBlock);
                UpdateTriggers(blocks);
            };
            block.Exit += leftBlock =>
            {
                touchingTriggers.Remove(leftBlock);
                UpdateTriggers(blocks);
            };
            block.Setup();
        }

        UpdateTriggers(blocks);
    }

    /// <summary>Activates all steps while a ball touches any of them, and otherwise only the first.</summary>
    public void UpdateTriggers(List<SecretPathBlock> blocks)
    {
        for (var i = 0; i < blocks.Count; i++) blocks[i].Active = i == 0 || touchingTriggers.Count > 0;
    }
}
