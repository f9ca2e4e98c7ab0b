/*
 * Checks start-up: refusing a bad data folder, claiming a folder for one program, keeping the
 * previous log and fixing the number format. The tests use real files in the system's temporary
 * folder.
 */
using System.Globalization;
using Rollendra.Engine.App;
using Xunit;

namespace Rollendra.Engine.Tests.App;

public sealed class ApplicationTests
{
    [Fact]
    public void An_impossible_data_folder_is_refused_with_one_line()
    {
        var before = Application.DataFolder;
        var file = Path.GetTempFileName();
        // A folder can't be created below a file, so this path fails without relying on
        // permissions.
        var error = Assert.Throws<StartException>(() => Application.UseDataFolder(Path.Combine(file, "data")));
        // Restored before the assertions, because the folder is static and their failure would
        // skip this.
        Application.UseDataFolder(before);
        File.Delete(file);
        Assert.Contains(file, error.Message);
        Assert.DoesNotContain("\n", error.Message);
    }

    [Fact]
    public void Two_programs_cannot_share_a_data_folder()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        using (new DataClaim(folder)) Assert.Throws<StartException>(() => new DataClaim(folder));
        using (new DataClaim(folder)) Assert.True(Directory.Exists(folder));
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void The_log_of_the_previous_run_keeps_its_first_and_last_lines()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        using (var log = new LogFile())
        {
            // Logged before Open, so the log has to hold this line until it has a file.
            EngineLog.Warning("No folder is known yet.");
            log.Open(folder);
            // 5 × 400,000 characters exceed the 1,048,576 allowed below, so the middle has to be
            // dropped.
            for (var i = 0; i < 5; i++) log.Add(new string('x', 400_000));
            EngineLog.Warning("The end is near.");
        }

        using (var next = new LogFile()) next.Open(folder);
        var text = File.ReadAllText(Path.Combine(folder, "rollendra-log-before.txt"));
        Directory.Delete(folder, recursive: true);
        Assert.Contains("Warning: No folder is known yet.", text);
        Assert.EndsWith("Warning: The end is near.", text.TrimEnd());
        Assert.InRange(text.Length, 0, 1 << 20);
    }

    [Fact]
    public void Numbers_have_a_decimal_point_in_every_country()
    {
        var country = (CultureInfo)CultureInfo.InvariantCulture.Clone();
        country.NumberFormat.NumberDecimalSeparator = ",";
        CultureInfo.CurrentCulture = country;
        using var host = new HeadlessHost();
        // The culture set above would give "0,5", so the host must have replaced it.
        Assert.Equal("0.5", $"{0.5f}");
    }
}
